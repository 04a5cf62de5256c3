import { NativeLibraryError } from '../../errors.ts';

const STX = 0x02;
const ETX = 0x03;
const FS = '\x1c';
const PASSWORD_LENGTH = 4;
const PACKET_ID = 0x21;
const CHECKSUM_LENGTH = 2;
/** Many times what any command is answered with. */
const LONGEST_RESPONSE = 64 * 1024;

export interface PiritCommand {
  /** Cut to four characters; what is missing is blanks. */
  password?: string;
  packetId?: number;
  commandCode: number;
  dataParts?: (string | number)[];
}

export interface PiritResponse {
  packetId: number;
  cmdCode: string;
  errorCode: string;
  fields: string[];
}

const hex = (byte: number) => byte.toString(16).toUpperCase().padStart(2, '0');

/** The checksum of a packet: its digits are compared as text, so their case is the register's. */
export const xorCrcHex = (bytes: Uint8Array): string => hex(bytes.reduce((sum, byte) => sum ^ byte, 0));

export function buildCommandPacket({
  password = '',
  packetId = PACKET_ID,
  commandCode,
  dataParts = [],
}: PiritCommand): Buffer {
  const passwordField = password.slice(0, PASSWORD_LENGTH).padEnd(PASSWORD_LENGTH);
  const body = Buffer.concat([
    Buffer.from(passwordField, 'latin1'),
    Buffer.from([packetId]),
    Buffer.from(hex(commandCode) + dataParts.join(FS), 'latin1'),
    Buffer.from([ETX]),
  ]);
  return Buffer.concat([Buffer.from([STX]), body, Buffer.from(xorCrcHex(body), 'latin1')]);
}

/** The length of the answer that the buffer begins with, or nothing while it is still incomplete. */
export function piritResponseLength(buffer: Buffer): number | undefined {
  const first = buffer[0];
  if (first !== undefined && first !== STX) {
    throw new NativeLibraryError(first, `Unexpected first byte: 0x${first.toString(16)}`);
  }
  if (buffer.length > LONGEST_RESPONSE) throw new NativeLibraryError(undefined, 'The answer has no end');
  const end = buffer.indexOf(ETX, 1) + 1;
  return end > 0 && buffer.length >= end + CHECKSUM_LENGTH ? end + CHECKSUM_LENGTH : undefined;
}

export function parsePiritResponsePacket(buffer: Buffer): PiritResponse {
  const first = buffer[0];
  if (first !== STX) throw new NativeLibraryError(first, `Invalid STX: 0x${first?.toString(16)}`);
  const end = buffer.indexOf(ETX, 1);
  if (end === -1) throw new NativeLibraryError(undefined, 'ETX not found in response');
  const received = buffer.toString('latin1', end + 1, end + 1 + CHECKSUM_LENGTH);
  const expected = xorCrcHex(buffer.subarray(1, end + 1));
  if (received !== expected) {
    throw new NativeLibraryError(undefined, `CRC mismatch: got ${received}, expected ${expected}`);
  }
  return {
    packetId: buffer[1]!,
    cmdCode: buffer.toString('latin1', 2, 4),
    errorCode: buffer.toString('latin1', 4, 6),
    fields: buffer.toString('latin1', 6, end).split(FS).filter(Boolean),
  };
}
