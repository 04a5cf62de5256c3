import { qrDisplayBusClient } from '../qr-display/page/client.ts';
import { scalesBusClient } from '../scales/page/client.ts';

/** By these an automated run sets up the devices of this workstation, and sees what the customer sees. */
export const deviceTestInterfaces = {
  dbBusTestApi: {
    saveScales: scalesBusClient.recordScalesSettings,
    async getScales() {
      const settings = await scalesBusClient.getScalesSettings();
      return settings ? JSON.parse(settings) : null;
    },
    deleteScales: () => scalesBusClient.closeConnect(true),
    saveQrDisplay: qrDisplayBusClient.recordQrDisplaySettings,
    getQrDisplay: qrDisplayBusClient.getQrDisplaySettings,
    deleteQrDisplay: () => qrDisplayBusClient.closeConnect(true),
  },
  qrDisplayTestApi: { getState: qrDisplayBusClient.getTestState },
};
