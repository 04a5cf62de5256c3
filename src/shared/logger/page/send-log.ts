import { addLogOutput, type WrittenRecord } from '../logger.ts';

/**
 * Sends the page's log to the main process, what one step of work has gathered in one list. It goes over the raw
 * channel and never over a bus, for the bus reports its own failures here.
 */
export function sendLog(send: (records: WrittenRecord[]) => void) {
  let gathered: WrittenRecord[] = [];
  return addLogOutput((record) => {
    if (gathered.push(record) > 1) return;
    queueMicrotask(() => {
      const records = gathered;
      gathered = [];
      send(records);
    });
  });
}
