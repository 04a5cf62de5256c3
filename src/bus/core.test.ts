/*
 * Exercises the bus without real processes: handlers are registered on an in-process transport and
 * called through the client proxy, or a stub transport records what the client would send. The
 * remaining cases check the main process's own transport, the metadata filter and the clean-up of
 * error texts.
 */
import { expect, it } from 'vitest';
import type { BusApi, Channel, Handlers } from './contract.ts';
import { createBus, createBusClient } from './core.ts';
import { createDirectCallTransport } from './direct-call.ts';
import { normalizeBusError } from './error-text.ts';
import { mainInProcessTransport } from './main/in-process.ts';
import { normalizeCallMeta } from './meta.ts';

interface Operations {
  sum(a: number, b: number): number;
  throws(): void;
  rejects(): void;
  throwsText(): void;
}
const CHANNEL: Channel<Operations> = 'testBus';

const handlers: Handlers<Operations> = {
  // Gives NaN if the context does not arrive after the two numbers, so the sum also proves the
  // logger was passed.
  sum: (a, b, { logger }) => (logger ? a + b : Number.NaN),
  throws() {
    throw new RangeError('сразу');
  },
  rejects: () => Promise.reject(new Error('потом')),
  throwsText() {
    throw 'текст';
  },
};

it('calls within a process; failures arrive as they are, or as records where a bus is made so', async () => {
  const plain = createDirectCallTransport();
  createBus(CHANNEL, handlers, plain).register();
  const client = createBusClient(CHANNEL, plain);
  expect(await client.sum(1, 2)).toBe(3);
  await expect(client.throws()).rejects.toThrow(RangeError);

  const recording = createDirectCallTransport();
  createBus(CHANNEL, handlers, recording, { serializeErrors: true }).register();
  const { throws, rejects, throwsText } = createBusClient(CHANNEL, recording);
  expect(await Promise.all([throws(), rejects(), throwsText()])).toEqual([
    { error: 'сразу' },
    { error: 'потом' },
    { error: 'текст' },
  ]);
  await expect(recording.send('testBus:')).rejects.toThrow('Неверный формат канала: testBus:');
  // Handlers sit in a Map, so a name that every plain object inherits is still not found.
  await expect(recording.send('testBus:constructor')).rejects.toThrow('Не найден обработчик для метода: constructor');
});

it('gives a client away without calling anybody', async () => {
  const sent: string[] = [];
  const client = createBusClient(CHANNEL, {
    busType: 'test',
    send: async (subChannel) => void sent.push(subChannel),
    sendWithMeta: async (subChannel, meta) => void sent.push(`${subChannel} ${meta.correlationId}`),
    on: () => () => {},
  });
  // Resolving a promise with the client reads its "then"; a method returned there would be called,
  // sending "testBus:then" and leaving the promise pending.
  expect(await Promise.resolve(client)).toBe(client);
  expect(JSON.stringify({ client })).toBe('{"client":{}}');
  await client.sum.withMeta({ correlationId: 'номер' })(1, 2);
  // An empty id counts as no metadata, so this call goes through send and is recorded without a
  // suffix.
  await client.sum.withMeta({ correlationId: '' })(1, 2);
  expect(sent).toEqual(['testBus:sum номер', 'testBus:sum']);
});

it('calls the main process from itself', async () => {
  mainInProcessTransport.setHandlers({ double: (value: number, { logger }: BusApi) => logger && value * 2 });
  expect(await mainInProcessTransport.send('dbBus:double', 2)).toBe(4);
  // This transport throws at once instead of returning a rejected promise, hence the wrapping
  // function.
  expect(() => mainInProcessTransport.send('dbBus:triple')).toThrow('triple. Доступные обработчики: double');
});

it('takes valid metadata with its known field alone', () => {
  const id = 'x'.repeat(64);
  expect(normalizeCallMeta({ correlationId: id, other: 1 })).toEqual({ correlationId: id });
  // 64 characters pass and 65 do not; the whole value is then dropped, not shortened.
  for (const value of [undefined, null, 'text', {}, { correlationId: `${id}x` }, { correlationId: 1 }]) {
    expect(normalizeCallMeta(value)).toBeUndefined();
  }
});

it.each([
  ["Error invoking remote method 'dbBus:run': Error: Error: нет таблицы ", 'нет таблицы'],
  ['TypeError: не функция', 'TypeError: не функция'],
])('takes the prefixes off "%s"', (text, message) => {
  // In the first row the invoke prefix goes, then both "Error: ", then the trailing space.
  // "TypeError:" stays because the pattern matches only at the start.
  expect(normalizeBusError(text).message).toBe(message);
});
