import type { QrData } from '#api/clients/qr.ts';

/** Any port will do for the display of an automated run. */
export const TEST_QR_DISPLAY_PORT = 'COM-TEST';

/** A code in the form of a real one, which nobody can pay. */
export const TEST_QR_DATA: QrData = {
  data: `https://qr.example/${'0'.repeat(32)}?type=00&bank=000000000000&sum=0000&cur=RUB&crc=0000`,
  paymentId: 'test-id',
  acquiringType: 'acquiring test',
};
