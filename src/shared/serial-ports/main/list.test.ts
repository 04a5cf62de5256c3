import { expect, it } from 'vitest';
import { getCOMPortList } from './list.ts';

/**
 * COM3 is already known from readPorts and must not appear twice; 'CON' has no digits and is
 * passed over.
 */
const MODE =
  'Status for device COM1:\n  Baud: 1200\nStatus for device COM3:\nStatus for device COM5:\nStatus for device CON:';
const fail = () => Promise.reject(new Error('no such program'));

it.each([
  { isWin32: true, readMode: async () => MODE, names: ['COM3. FTDI', 'COM1', 'COM5'] },
  { isWin32: true, readMode: fail, names: ['COM3. FTDI'] },
  { isWin32: false, readMode: fail, names: ['COM3. FTDI'] },
])('lists known makers first, then the virtual ports (Windows: $isWin32)', async ({ names, ...system }) => {
  const readPorts = async () => [{ path: 'COM1' }, { path: 'COM3', vendorId: '0403', manufacturer: 'FTDI' }];
  const list = await getCOMPortList({ ...system, readPorts });
  expect(list?.flatMap((entry) => Object.values(entry))).toEqual(names);
  // Without the first reader there is no list at all, even where the mode text could be read.
  expect(await getCOMPortList({ ...system, readPorts: fail })).toBeUndefined();
});
