/*
 * Gives the page the list of serial ports over the bus. A missing list becomes an error, while an
 * empty one is passed on as an answer.
 */
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { SERIAL_PORTS_BUS_CHANNEL } from '#shared/serial-ports/bus.ts';
import { getCOMPortList } from '#shared/serial-ports/main/list.ts';

export const serialPortsBus = createBus(
  SERIAL_PORTS_BUS_CHANNEL,
  {
    async getCOMPortList() {
      const list = await getCOMPortList();
      if (!list) throw new Error('Не удалось получить список COM-портов');
      return list;
    },
  },
  createWindowTransport(),
);
