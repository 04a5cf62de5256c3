import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeWhole } from './files.ts';

/** Keeps texts so that only this user of this workstation can read them again. */
export type TextProtection = { protect(text: string): string; reveal(text: string): string };

export function openTextProtection(folder: string): Promise<TextProtection> | TextProtection {
  if (process.platform !== 'win32') return protectionByKey(keptKey(join(folder, 'text.key')));
  system ??= openSystem();
  return system;
}

const KEY_LENGTH = 32;

function keptKey(path: string): Buffer {
  try {
    const kept = readFileSync(path);
    // What a cut key has hidden is lost; it must not keep the next texts from being hidden.
    if (kept.length === KEY_LENGTH) return kept;
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'ENOENT') throw failure;
  }
  const key = randomBytes(KEY_LENGTH);
  writeWhole(path, key);
  return key;
}

function protectionByKey(key: Buffer): TextProtection {
  return {
    protect(text) {
      const start = randomBytes(12);
      const cipher = createCipheriv('aes-256-gcm', key, start);
      const hidden = [start, cipher.update(text, 'utf8'), cipher.final()];
      return Buffer.concat([...hidden, cipher.getAuthTag()]).toString('base64');
    },
    reveal(text) {
      const bytes = Buffer.from(text, 'base64');
      const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12)).setAuthTag(bytes.subarray(-16));
      return Buffer.concat([decipher.update(bytes.subarray(12, -16)), decipher.final()]).toString('utf8');
    },
  };
}

/** Opened once: the library knows a type's name for as long as the program runs, and refuses a second one. */
let system: Promise<TextProtection> | undefined;

/** Windows binds a text to the signed-in user by itself. */
async function openSystem(): Promise<TextProtection> {
  const { default: koffi } = await import('koffi');
  const crypt = koffi.load('crypt32.dll');
  const localFree = koffi.load('kernel32.dll').func('void * __stdcall LocalFree(void *memory)');
  koffi.struct('DataBlob', { size: 'uint32', data: 'void *' });
  const rest = 'DataBlob *entropy, void *reserved, void *prompt, uint32 flags, _Out_ DataBlob *result';
  const protectData = crypt.func(`bool __stdcall CryptProtectData(DataBlob *source, void *description, ${rest})`);
  const unprotectData = crypt.func(`bool __stdcall CryptUnprotectData(DataBlob *source, void *description, ${rest})`);

  function convert(convertData: typeof protectData, bytes: Buffer): Buffer {
    const result = { size: 0, data: null };
    if (!convertData({ size: bytes.length, data: bytes }, null, null, null, null, 0, result)) {
      throw new Error('Windows could not protect or read a text of this user');
    }
    const converted = Buffer.from(koffi.decode(result.data, 'uint8', result.size) as number[]);
    localFree(result.data);
    return converted;
  }
  return {
    protect: (text) => convert(protectData, Buffer.from(text, 'utf8')).toString('base64'),
    reveal: (text) => convert(unprotectData, Buffer.from(text, 'base64')).toString('utf8'),
  };
}
