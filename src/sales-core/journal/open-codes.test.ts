import { expect, test, vi } from 'vitest';
import type { Journal } from './journal.ts';
import { createOpenCodes, type KeptCode } from './open-codes.ts';

test('where no code is open the database is asked once; one that is written meanwhile is found', async () => {
  const written: KeptCode[] = [];
  const openCodes = vi.fn(async () => [...written]);
  let write = () => {};
  const note = () => new Promise<void>((done) => (write = done));
  const codes = createOpenCodes({ openCodes, note } as unknown as Journal);
  await codes.all();
  await codes.all();
  expect(openCodes).toHaveBeenCalledOnce();

  const keeping = codes.keep({ operationId: '1' } as KeptCode, '');
  expect(await codes.all()).toEqual([]);
  written.push({ operationId: '1' } as KeptCode);
  write();
  await keeping;
  expect(await codes.all()).toHaveLength(1);
});
