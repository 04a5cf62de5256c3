import { statfs } from 'node:fs/promises';

/** Bytes that stay free for receipts, which no new version is worth. */
const RESERVE = 200 * 2 ** 20;

/** Fails where an update of this size would fill the disk. */
export async function requireRoom(folder: string, size: number): Promise<void> {
  const { bavail, bsize } = await statfs(folder);
  if (bavail * bsize < size + RESERVE) throw new Error('ENOSPC: на диске мало места для обновления');
}
