/*
 * Puts two replies, an event whose listener throws and a text that is no JSON into one chunk, and
 * expects both calls to be answered all the same.
 */
import { PassThrough } from 'node:stream';
import { expect, it, vi } from 'vitest';
import { DevtoolsPipe } from './devtools-pipe.ts';

it('answers every call of a moment in which something else fails', async () => {
  // The pipe rethrows by this function; run for real, both failures would end up uncaught.
  const thrown = vi.spyOn(globalThis, 'queueMicrotask').mockReturnValue();
  const input = new PassThrough();
  const pipe = new DevtoolsPipe(input, new PassThrough(), () => {
    throw new Error('a listener has failed');
  });
  const calls = [pipe.send('first'), pipe.send('second')];
  const messages = ['{"id":1,"result":{"value":1}}', '{"method":"event"}', 'no JSON', '{"id":2,"result":{"value":2}}'];
  input.write(messages.map((message) => `${message}\0`).join(''));
  expect(await Promise.all(calls)).toEqual([{ value: 1 }, { value: 2 }]);
  expect(thrown).toHaveBeenCalledTimes(2);
  thrown.mockRestore();
});
