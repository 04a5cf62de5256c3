/*
 * Answers requests on a local TCP port with a framed reply carrying the tax mask, or splits, cuts
 * short, wrongly sums or withholds it. Each data event is taken as one whole request.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';

/** How the register behind the port answers. */
export type TaxPortMode = 'whole' | 'chunks' | 'half' | 'wrong-checksum' | 'silence';

/**
 * XOR of the bytes as two hex digits: 0x31 and 0x30 give 1, padded to "01".
 */
const checksum = (bytes: Buffer) =>
  bytes
    .reduce((sum, byte) => sum ^ byte, 0)
    .toString(16)
    .toUpperCase()
    .padStart(2, '0');

/** The register's own protocol over TCP: one command that asks for the mask of tax systems. */
export async function openTaxPort(settings: { taxationMask: number; taxPortMode: TaxPortMode }) {
  // Settings are read anew for each packet, so changing the object affects open connections too.
  const server = createServer((socket) => {
    socket.on('error', () => {});
    socket.on('data', (packet) => {
      const { taxPortMode: mode } = settings;
      const body = packet.subarray(1, -2);
      const isRight = packet[0] === 0x02 && packet.toString('latin1', packet.length - 2) === checksum(body);
      // With mask 9, a request whose checksum matches gets its own fifth body byte back, then
      // "02009" and 0x03.
      const answer = Buffer.from(
        `${String.fromCharCode(body[4]!)}02${isRight ? '00' : '03'}${settings.taxationMask}\x03`,
      );
      // The sum covers the closing 0x03 but not the leading 0x02; "ZZ" can never match, not being
      // hex.
      const crc = mode === 'wrong-checksum' ? 'ZZ' : checksum(answer);
      const whole = Buffer.concat([Buffer.from([0x02]), answer, Buffer.from(crc)]);
      if (mode === 'silence') return;
      if (mode === 'half') return void socket.end(whole.subarray(0, 5));
      if (mode !== 'chunks') return void socket.write(whole);
      socket.write(whole.subarray(0, 5));
      setTimeout(() => socket.write(whole.subarray(5)), 20);
    });
  });
  // Port 0 lets the system pick a free one, known only once listening.
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return { port: (server.address() as AddressInfo).port, close: () => server.close() };
}
