/*
 * Plays the display in automated runs by keeping in memory what it would show. Connecting and
 * closing replace the whole state, the show methods change the screen within it, and getState
 * hands it out.
 */
import type { QrData } from '#api/clients/qr.ts';
import type { QrDisplayTestState } from '../bus.ts';
import type { QrDisplayDriver } from './driver.ts';

const START: QrDisplayTestState = { connected: false, screen: 'empty' };

/** A display that only remembers what it shows. */
export class QrDisplayTestDriver implements QrDisplayDriver {
  #state = START;

  async connect(port: string) {
    if (!port) throw new Error('QR display test port is empty');
    this.#state = { connected: true, port, screen: 'empty' };
    return { port, vendor: 'mertech' };
  }

  showOk = async () => this.#show({ screen: 'ok' });
  showError = async () => this.#show({ screen: 'error' });
  showQr = async (qrData: QrData) => this.#show({ screen: 'qr', qrData });
  clear = async () => this.#show({ screen: 'empty' });

  async closeConnection() {
    this.#state = START;
  }

  getState = () => this.#state;

  #show(change: Pick<QrDisplayTestState, 'screen' | 'qrData'>) {
    // Without a connection nothing is remembered. qrData is reset before the change is spread in,
    // so showOk after a code leaves screen 'ok' and no old code.
    if (this.#state.connected) this.#state = { ...this.#state, qrData: undefined, ...change };
  }
}
