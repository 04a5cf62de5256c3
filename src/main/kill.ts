/** Ends the main process in good order, like Ctrl+C in its terminal: a real signal would cut it off on Windows. */
export const killMainProcess = () => process.emit('SIGINT');
