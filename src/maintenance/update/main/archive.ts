const BLOCK = 512;
const FILE = ['0', '\0'];
const FOLDER = '5';
const PART = /^[^\\:\0]+$/;

/**
 * The files of a tar archive by their paths. One with a link or a path that leads out of its folder fails as a whole:
 * no register packs such a thing.
 */
export function readArchive(tar: Uint8Array): Map<string, Uint8Array> {
  const files = new Map<string, Uint8Array>();
  const bytes = Buffer.from(tar.buffer, tar.byteOffset, tar.byteLength);
  let at = 0;
  const field = (start: number, length: number) =>
    bytes
      .subarray(at + start, at + start + length)
      .toString()
      .replace(/\0.*/s, '');
  // Two empty blocks end an archive; one that was cut has none.
  for (; field(0, 100); ) {
    const path = [field(345, 155), field(0, 100)].filter(Boolean).join('/').replace(/\/$/, '');
    const kind = String.fromCharCode(bytes[at + 156]!);
    const size = Number.parseInt(field(124, 12) || '0', 8);
    const isInside = path.split('/').every((part) => PART.test(part) && part !== '.' && part !== '..');
    if (!isInside || ![...FILE, FOLDER].includes(kind)) throw new Error(`Недопустимый файл в обновлении: ${path}`);
    const start = at + BLOCK;
    if (!(start + size <= bytes.length)) throw new Error('Архив обновления обрывается');
    if (kind !== FOLDER) files.set(path, bytes.subarray(start, start + size));
    at = start + Math.ceil(size / BLOCK) * BLOCK;
  }
  return files;
}
