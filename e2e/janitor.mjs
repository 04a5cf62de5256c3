// Outlives the tests, however they end: stops the registers that they have left running and removes their folders.
// Told by lines on its input: "start PID", "end PID", "folder PATH".
import { rmSync } from 'node:fs';
import { createInterface } from 'node:readline';

const running = new Set();
const folders = [];

for await (const line of createInterface(process.stdin)) {
  const [, what, value] = /^(\w+) (.*)$/.exec(line);
  if (what === 'start') running.add(Number(value));
  if (what === 'end') running.delete(Number(value));
  if (what === 'folder') folders.push(value);
}
for (const pid of running) process.kill(pid, 'SIGKILL');
// Their browsers take a moment to follow, and write until then.
setTimeout(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
}, 2000);
