/*
 * Checks the client at three depths: the meaning of a single answer, whole requests to the service
 * that `startVikiService` runs, and failures of transport against a small server that replays a
 * list of answers. The service is started once and shared by the tests, while the replaying server
 * belongs to the last test, which also shuts it down to see what a missing service looks like.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { startVikiService, VIKI_PLANT_NUMBER } from '../../../stand-ins/viki/service.ts';
import {
  DeviceNotFound,
  NativeLibraryError,
  OutOfPaperException,
  ShiftAlreadyClosedException,
  ShiftExceeds24Hours,
} from '../errors.ts';
import { createVikiApi } from './client.ts';
import { assertVikiResponse, isVikiInfoError, NOT_CONFIGURED_ERROR } from './errors.ts';

const viki = await startVikiService();
afterAll(() => viki.stop());

// The third column is the error to be thrown; undefined lets the answer pass. A code counts only
// as a number, so "8" passes where 8 means no paper. For 97 and 1007 the client's own text beats
// the message "x", while -2 is told apart by its message.
it.each<[error: unknown, message: string | undefined, raised: Error | undefined]>([
  [0, 'Готово', undefined],
  ['8', undefined, undefined],
  [8, undefined, OutOfPaperException],
  [9, undefined, OutOfPaperException],
  [10, undefined, ShiftExceeds24Hours],
  [86, undefined, ShiftExceeds24Hours],
  [20, undefined, ShiftAlreadyClosedException],
  [1009, undefined, DeviceNotFound],
  [2001, undefined, DeviceNotFound],
  [97, 'x', new NativeLibraryError(97, 'Нет соединения с ФН')],
  [1007, 'x', new NativeLibraryError(1007, 'Данные отправлены не\u00a0полностью')],
  [15, 'Закройте смену', new NativeLibraryError(15, 'Закройте смену')],
  [-2, 'Printer 1 not found', DeviceNotFound],
  [-2, 'ОШИБКА ВНЕСЕНИЯ / ИЗЪЯТИЯ!', OutOfPaperException],
  [-2, 'ошибка внесения/изъятия: нет денег', new NativeLibraryError(-2, 'ошибка внесения/изъятия: нет денег')],
  [-2, undefined, new NativeLibraryError(-2, 'Ошибка VikiDriver: -2')],
])('takes the answer %s "%s" for what it means', (error, message, raised) => {
  const check = () => assertVikiResponse({ error, message });
  if (raised) expect(check).toThrow(raised);
  else expect(check).not.toThrow();
});

it('lists the printers, and asks one of them once it is named', async () => {
  const address = { address: '127.0.0.1', port: viki.port };
  const discovery = createVikiApi(address, undefined, fetch);
  // Without a plant number the printer requests are absent from the object.
  expect(Object.keys(discovery)).toEqual(['host', 'listFRDevices']);
  const { printers } = (await discovery.listFRDevices()).data;
  expect(printers.map(({ plant_number }) => plant_number)).toEqual([VIKI_PLANT_NUMBER]);
  const printer = createVikiApi(address, VIKI_PLANT_NUMBER, fetch);
  expect((await printer.values({ values: ['current_shift'] })).data).toMatchObject({ current_shift: 1 });
  // No marking code was sent before, so the command is out of sequence. The catch turns the
  // rejection into a value for the predicate.
  const refused = await printer.adoptCodeMarkDEL().catch((error) => error);
  expect(isVikiInfoError(refused)).toBe(true);
  // A wrong plant number goes unnoticed until the first request.
  await expect(createVikiApi(address, 'none', fetch).openShift()).rejects.toBe(DeviceNotFound);
  expect(() => createVikiApi({ address: '', port: 8088 }, undefined, fetch)).toThrow(NOT_CONFIGURED_ERROR);
});

// Undefined means that the whole answer is refused. Once there is a list, only its malformed
// entries drop out, even if none remains.
it.each([
  ['{}', undefined],
  ['[]', undefined],
  ['null', undefined],
  ['{"printers":null}', undefined],
  ['{"printers":[null,{},{"plant_number":"1","model":null}]}', []],
])('takes no printer from a stranger that answers %s', async (text, printers) => {
  // Nothing is contacted at port 1: the request function itself supplies the answer.
  const { listFRDevices } = createVikiApi({ address: '127.0.0.1', port: 1 }, undefined, async () => new Response(text));
  const found = listFRDevices().then(({ data }) => data.printers);
  if (printers) expect(await found).toEqual(printers);
  else await expect(found).rejects.toThrow('не VikiDriver');
});

it('fails on a status of failure, on an answer that is none and without a service', async () => {
  const answers = [
    [500, ''],
    [500, '<html>'],
    [500, '{"error":8}'],
    [200, '<html>'],
  ] as const;
  let next = 0;
  // Status and body come from the same entry, as the counter rises only after the body is read.
  // Port 0 lets the system pick a free one.
  const server = createServer((_, response) => response.writeHead(answers[next]![0]).end(answers[next++]![1])).listen(
    0,
  );
  const { port } = server.address() as AddressInfo;
  const { openShift } = createVikiApi({ address: '127.0.0.1', port }, '1', fetch);
  await expect(openShift()).rejects.toMatchObject({ code: 500 });
  await expect(openShift()).rejects.toMatchObject({ code: 500 });
  // The code in the body outweighs the status 500.
  await expect(openShift()).rejects.toBe(OutOfPaperException);
  await expect(openShift()).rejects.toThrow(SyntaxError);
  // Open connections are cut first, so that the last request cannot reuse one and finds nobody
  // listening.
  server.closeAllConnections();
  server.close();
  await expect(openShift()).rejects.toBe(DeviceNotFound);
});
