/**
 * Lends `ws` the type of Vite's `WebSocket`, so imports of it type-check.
 */
declare module 'ws' {
  export const WebSocket: typeof import('vite').WebSocket;
}
