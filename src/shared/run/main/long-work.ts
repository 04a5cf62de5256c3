import type { EventEmitter } from 'node:events';

/** Known to every version: the one that was installed hears it from the one that an update has brought, in one process. */
const LONG_WORK = 'register:long-work';
const program: EventEmitter = process;

/** A new version may take as long as this work does, and then the usual time to show that it works. */
export const tellLongWork = (work: Promise<unknown>) => program.emit(LONG_WORK, work);

export const onLongWork = (listen: (work: Promise<unknown>) => void) => program.on(LONG_WORK, listen);
