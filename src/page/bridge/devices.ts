export { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
export { scalesBusClient } from '#devices/scales/page/client.ts';
export { followWeight } from '#devices/scales/page/follow-weight.ts';
export { scalesSection } from '#devices/scales/settings/index.ts';
export { secondDisplayClient, secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
export { customerDisplaysSection } from '#devices/second-display/settings/index.ts';
