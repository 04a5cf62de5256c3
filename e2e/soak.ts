// npm run soak: days of sales, returns, faults and restarts, until one goes wrong. npm run soak SEED: that day alone,
// with what became of cards' money where it goes wrong.
// With "devices" at the end, cards and QR codes are paid over the register's own drivers; with "uz" it is Uzbekistan.
import { playDays } from './days/play-days.ts';
import { openRealDevices } from './days/real-devices.ts';

const MINUTE = 60_000;
const args = process.argv.slice(2);
const place = args.find((argument) => Number.isNaN(Number(argument)));
const devices = place === 'devices' ? await openRealDevices() : undefined;
const asked = args.find((argument) => !Number.isNaN(Number(argument)));
const isOne = asked !== undefined;
let played = 0;
for (let seed = isOne ? Number(asked) : Date.now() % 1_000_000_000; ; ) {
  const result = await playDays(seed, isOne ? 0 : MINUTE, { devices, isInUzbekistan: place === 'uz' });
  if ('seed' in result) {
    if (isOne) console.log(result.story.join('\n'));
    console.log(`Day ${result.seed}, to be played again with "npm run soak ${[result.seed, place].join(' ').trim()}":`);
    console.log(result.differences.join('\n'));
    process.exit(1);
  }
  seed += result.days;
  played += result.days;
  console.log(`${played} ${played === 1 ? 'day' : 'days'}: all books agree`);
  // Devices keep the program alive.
  if (isOne) process.exit();
}
