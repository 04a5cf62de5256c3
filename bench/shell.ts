/*
 * Compares how long a signed-in register takes to get ready with how long the bare browser takes.
 * One register is signed in against a service with 100,000 goods and stopped; its folder then
 * serves the measured starts, in turn with the browser's own profile. The figure is a ratio of the
 * two fastest starts, not a time.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import type { Figure } from './figure.ts';
import { bareStart } from './frame.ts';
import { LIMITS } from './limits.ts';

const ROUNDS = 6;
const FIRST_LOAD = 300_000;

/** Milliseconds from the start of the program to the page of a signed-in register that takes the first scan. */
export async function readyStart(folder: string): Promise<number> {
  const start = Date.now();
  const register = await startRegister({ folder });
  const ready = await register.page.waitForFunction(
    () => document.querySelector('[data-test="status-bar"]') && performance.timeOrigin + performance.now(),
    undefined,
    { polling: 'raf' },
  );
  // The page's time origin plus its clock gives milliseconds since the epoch, the scale of
  // Date.now() here, so the difference spans both processes.
  const time = Number(await ready.jsonValue()) - start;
  await register.stop();
  return time;
}

export default async function shell(): Promise<Figure[]> {
  const service = await startService({ goodsCount: 100_000 });
  const profile = mkdtempSync(join(tmpdir(), 'bare-'));
  const register = await startRegister({ settings: { apiHostname: service.host } });
  register.page.setDefaultTimeout(FIRST_LOAD);
  await signIn(register.page);
  await register.stop();
  // This start isn't counted: like the register's folder, the profile has been used once before
  // the rounds.
  await bareStart(profile);

  const times = { register: [] as number[], bare: [] as number[] };
  // In turn: whatever else the machine does only ever slows a start.
  for (let round = 0; round < ROUNDS; round++) {
    times.register.push(await readyStart(register.folder));
    times.bare.push(await bareStart(profile));
  }
  await service.stop();
  rmSync(profile, { recursive: true, force: true });
  // Fastest starts of 1,200 ms and 400 ms would give 3.
  const measured = Math.min(...times.register) / Math.min(...times.bare);
  const name = 'start to a register ready to sell, with 100,000 goods, against the bare browser';
  return [{ name, measured, limit: LIMITS.shell.ready, unit: 'times' }];
}
