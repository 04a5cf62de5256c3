// With --import of this file a process finds the makers' libraries played. Threads load none.
import { isMainThread } from 'node:worker_threads';
import { register } from 'tsx/esm/api';

if (isMainThread) {
  register();
  await import('./install.ts');
}
