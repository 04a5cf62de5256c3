import { EventEmitter } from 'node:events';
import type { Socket } from 'node:net';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { startVikiService } from '../../../../stand-ins/viki/service.ts';
import { createVikiApi } from '../../viki/client.ts';
import { FRLogger } from '../logger.ts';
import { buildCommandPacket, parsePiritResponsePacket } from './pirit-packets.ts';
import { fetchRegisteredTaxationTypesFallback, listTcpProxyEndpoints, readPiritResponse } from './tcp-proxy.ts';

describe('a packet of the register', () => {
  it('is built byte by byte', () => {
    expect(buildCommandPacket({ commandCode: 2 }).toString('latin1')).toBe('\x02    !02\x0320');
    const packet = buildCommandPacket({
      password: 'PASSWORD',
      packetId: 0x30,
      commandCode: 0x0a,
      dataParts: [1, 'A', 15],
    });
    expect(packet.toString('latin1').slice(0, -2)).toBe('\x02PASS00A1\x1cA\x1c15\x03');
  });

  it('is read whatever its code says, but for a wrong frame or checksum', () => {
    const answer = (text: string) => Buffer.from(text, 'latin1');
    expect(parsePiritResponsePacket(answer('\x02!0203\x1c5\x1c\x1c\x030A'))).toEqual({
      packetId: 0x21,
      cmdCode: '02',
      errorCode: '03',
      fields: ['5'],
    });
    expect(() => parsePiritResponsePacket(answer('\x02!02005\x0399'))).toThrow(
      /CRC mismatch: got 99, expected [\dA-F]{2}/,
    );
    expect(() => parsePiritResponsePacket(answer('\x06'))).toThrow('Invalid STX: 0x6');
    expect(() => parsePiritResponsePacket(answer('\x02!0200'))).toThrow('ETX not found in response');
  });
});

it.each([
  ['\x02!020', 'Timeout (5ms). Received 5 bytes: 0221303230'],
  ['\x06', 'Unexpected first byte: 0x6'],
  ['', 'Connection closed before response'],
])('gives up on the connection that closes after %j', async (text, reason) => {
  const socket = new EventEmitter() as Socket;
  const answer = readPiritResponse(socket, 5);
  if (text) socket.emit('data', Buffer.from(text, 'latin1'));
  socket.emit('close');
  await expect(answer).rejects.toThrow(reason);
  expect(socket.eventNames()).toEqual([]);
});

it('tries the endpoints on the machine of the service first, each once', () => {
  const entries = [
    '10.0.0.9:5000',
    ['localhost', '6000'],
    '10.0.0.9:5000',
    7000,
    [' ', 80],
    ['10.0.0.8', 0],
    'no port',
    null,
  ];
  expect(listTcpProxyEndpoints(entries, 'http://10.0.0.5:8088')).toEqual([
    { host: '10.0.0.5', port: 6000 },
    { host: '10.0.0.5', port: 7000 },
    { host: '10.0.0.9', port: 5000 },
  ]);
});

describe('the tax systems behind the proxy', () => {
  let viki: Awaited<ReturnType<typeof startVikiService>>;
  const log = new FRLogger('VIKI');
  const warn = vi.fn();
  log.warn = warn;
  const read = (port = viki.port) =>
    fetchRegisteredTaxationTypesFallback(createVikiApi({ address: '127.0.0.1', port }, '0491000042', fetch), log);
  beforeAll(async () => {
    viki = await startVikiService();
    viki.control.taxationMask = 0b100101;
  });
  afterAll(() => viki.stop());
  beforeEach(() => warn.mockClear());

  it.each(['whole', 'chunks'] as const)('are read from an answer in %s', async (mode) => {
    viki.control.taxPortMode = mode;
    expect(await read()).toEqual(['osn', 'usnIncomeOutcome', 'patent']);
    expect(warn).not.toHaveBeenCalled();
  });

  it('stay unknown after an answer with a wrong checksum', async () => {
    viki.control.taxPortMode = 'wrong-checksum';
    expect(await read()).toEqual([]);
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('CRC mismatch: got ZZ'));
  });

  it('stay unknown when the service is away', async () => {
    expect(await read(1)).toEqual([]);
  });
});
