export { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
export { scalesBusClient } from '#devices/scales/page/client.ts';
export { followWeight } from '#devices/scales/page/follow-weight.ts';
export { secondDisplayClient, secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
