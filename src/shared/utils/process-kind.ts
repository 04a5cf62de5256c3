/** The name of the current process, for the log. */
export function processKind(): 'renderer' | 'utility' | 'web-worker' | 'service-worker' | 'main' {
  if ('document' in globalThis) return 'renderer';
  if ('ServiceWorkerGlobalScope' in globalThis) return 'service-worker';
  if ('WorkerGlobalScope' in globalThis) return 'web-worker';
  // Only a process that another one forked has a channel to it.
  return (globalThis as { process?: { send?: unknown } }).process?.send ? 'utility' : 'main';
}
