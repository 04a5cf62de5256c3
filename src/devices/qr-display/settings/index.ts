export { ConnectContent } from './ConnectContent.tsx';
export { QrDisplaySettings } from './QrDisplaySettings.tsx';
export { SearchingContent } from './SearchingContent.tsx';
export { TEST_QR_DATA, TEST_QR_DISPLAY_PORT } from './test-data.ts';
