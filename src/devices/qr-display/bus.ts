import type { QrData } from '#api/clients/qr.ts';
import type { Channel } from '#bus/contract.ts';

export type QrDisplaySettings = { port: string; vendor: string };

/** What a display of an automated run shows. */
export type QrDisplayTestState = {
  connected: boolean;
  port?: string;
  screen: 'empty' | 'ok' | 'error' | 'qr';
  qrData?: QrData;
};

export interface QrDisplayOperations {
  /** Also forgets the display, but only for exactly `true`. */
  closeConnect(dropSettings: boolean): void;
  showOk(): void;
  showError(): void;
  showQr(qrData: QrData): void;
  clear(): void;
  findQrDisplay(port: string): QrDisplaySettings | undefined;
  recordQrDisplaySettings(settings: QrDisplaySettings): void;
  getQrDisplaySettings(): QrDisplaySettings | undefined;
  getTestState(): QrDisplayTestState | undefined;
  /** Answers the record at once; the display connects meanwhile. */
  reconnectQrDisplay(): QrDisplaySettings | undefined;
}

export const QR_DISPLAY_BUS_CHANNEL: Channel<QrDisplayOperations> = 'qrDisplayBus';
