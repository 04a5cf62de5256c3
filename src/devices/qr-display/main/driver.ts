import type { QrData } from '#api/clients/qr.ts';
import type { QrDisplaySettings } from '../bus.ts';

/** A display beside the till for one code. Without a connection it shows nothing and fails nobody. */
export interface QrDisplayDriver {
  /** Connects when a display answers on the port, else fails. */
  connect(port: string): Promise<QrDisplaySettings>;
  showOk(): Promise<void>;
  showError(): Promise<void>;
  showQr(qrData: QrData): Promise<void>;
  clear(): Promise<void>;
  closeConnection(): Promise<void>;
}
