import { once } from 'node:events';
import { SerialPort } from 'serialport';
import type { QrData } from '#api/clients/qr.ts';
import { logger } from '#shared/logger/logger.ts';
import { createTxt } from '#shared/texts/texts.ts';
import type { QrDisplayDriver } from './driver.ts';

const BAUD_RATE = 57_600;
const REJECT_CONNECTION_TIMEOUT = 4000;

/** Each is a frame: STX, F0, 03, what the display is told, ETX. */
export const GET_VERSION_COMMAND = '02F0033044313330323F03';
export const OK_COMMAND = '02F003636F727265637403';
export const ERROR_COMMAND = '02F0036D697374616B6503';
export const CLEAR_COMMAND = '02F003434C5303';

const driverTxt = createTxt({
  ru: {
    'qr-display.not-found-error': 'На порту {port} нет дисплея QR-кодов. Проверьте кабель или выберите другой порт',
  },
  uz: {
    'qr-display.not-found-error': '{port} portida QR-kod displeyi yoʻq. Kabelni tekshiring yoki boshqa port tanlang',
  },
});

/** The frame that shows a code. Nothing where the text could end the frame and begin a command of its own. */
export function qrFrame(text: string): Buffer | undefined {
  if (!/^[\x20-\x7e]+$/.test(text)) return undefined;
  return Buffer.concat([Buffer.from('02F003', 'hex'), Buffer.from(text, 'latin1'), Buffer.from('03', 'hex')]);
}

type OpenPort = (path: string) => SerialPort;
const openPort: OpenPort = (path) => new SerialPort({ path, baudRate: BAUD_RATE });

type Connection = { giveUp: AbortController; port: Promise<SerialPort> };

export class MertechDriver implements QrDisplayDriver {
  readonly #openPort: OpenPort;
  /** From the first attempt on. */
  #connection: Connection | undefined;
  /** Only while a display listens there. */
  #port: SerialPort | undefined;

  constructor(open = openPort) {
    this.#openPort = open;
  }

  async connect(path: string) {
    const giveUp = new AbortController();
    const port = this.closeConnection().then(() => this.#find(path, giveUp));
    const connection = { giveUp, port };
    this.#connection = connection;
    const found = await port;
    if (this.#connection === connection) this.#port = found;
    // The cable was pulled out.
    found.once('close', () => {
      if (this.#port === found) this.#port = undefined;
    });
    return { port: path, vendor: 'mertech' };
  }

  showOk = async () => this.#write(Buffer.from(OK_COMMAND, 'hex'));
  showError = async () => this.#write(Buffer.from(ERROR_COMMAND, 'hex'));
  clear = async () => this.#write(Buffer.from(CLEAR_COMMAND, 'hex'));

  async showQr({ data }: QrData) {
    const frame = qrFrame(data);
    if (frame) this.#write(frame);
    else logger.error('QR-код не показан на дисплее: в нём есть управляющие символы');
  }

  async closeConnection() {
    const connection = this.#connection;
    this.#connection = undefined;
    this.#port = undefined;
    connection?.giveUp.abort();
    await connection?.port.then(close, () => {});
  }

  async #find(path: string, giveUp: AbortController): Promise<SerialPort> {
    const port = this.#openPort(path);
    port.on('error', (failure) => logger.error('Дисплей QR-кодов', failure));
    const limit = { signal: giveUp.signal };
    // A time-out signal joined to another one may be collected before it fires, and the search would never end.
    const timer = setTimeout(() => giveUp.abort(), REJECT_CONNECTION_TIMEOUT);
    try {
      await once(port, 'open', limit);
      port.write(GET_VERSION_COMMAND, 'hex');
      await once(port, 'data', limit);
      return port;
    } catch {
      await close(port);
      throw new Error(driverTxt('qr-display.not-found-error', { port: path }));
    } finally {
      clearTimeout(timer);
    }
  }

  #write(frame: Buffer) {
    this.#port?.write(frame);
  }
}

async function close(port: SerialPort) {
  // A port that opens late would stay open, and nobody else could use it.
  if (port.opening) port.once('open', () => port.close());
  if (!port.isOpen) return;
  // What was written last must still arrive.
  await new Promise((resolve) => port.drain(resolve));
  await new Promise((resolve) => port.close(resolve));
}
