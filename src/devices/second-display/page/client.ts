/*
 * Opens the customer's window and tells it over the bus what to show: the receipt, a QR code or
 * the outcome of a payment. Two fields steer everything. `#window` decides whether anything is
 * sent at all, and `#generation` whether a QR picture, which is drawn asynchronously, is still
 * wanted when it is ready. A freshly loaded window is brought up to date from the host's settings
 * and receipt.
 */
import type { BusClient } from '#bus/contract.ts';
import type { Receipt } from '#receipt/receipts.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';
import { logQrPayment, qrFingerprint } from '#shared/logger/qr-payment.ts';
import { QrCodeSize } from '#ui-kit/widgets/small/QrCode.tsx';
import type { PaymentResult, SecondDisplayOperations } from '../bus.ts';
import { toDisplayReceipt } from '../display-receipt.ts';
import type { SecondaryDisplay } from './displays.ts';

/** A page of the application folder, by the name under which the shell lets it in. */
const PAGE = 'second-display.html';
/**
 * Milliseconds between two looks at whether the window is still open.
 */
const CLOSED_CHECK = 100;

const PAYMENT_CODE = {
  started: 'Второй дисплей: генерация платёжного QR начата',
  ready: 'Второй дисплей: платёжный QR сформирован',
  failed: 'Второй дисплей: ошибка генерации платёжного QR',
  advice: 'Не удалось сформировать QR-код оплаты: ',
};
const TEST_CODE: typeof PAYMENT_CODE = {
  started: 'Второй дисплей: генерация тестового QR начата',
  ready: 'Второй дисплей: тестовый QR сформирован',
  failed: 'Второй дисплей: ошибка генерации тестового QR',
  advice: 'Не удалось сформировать тестовый QR-код: ',
};

const log = (level: 'info' | 'error', message: string) =>
  logger.log({ logger: 'SECOND_DISPLAY_CLIENT', moment: Date.now(), level, message });

/** What the register shares with the customer's display. */
export interface SecondDisplayHost {
  readonly ac: Pick<ApplicationContext, 'remoteSettings'> | undefined;
  readonly receiptReducer: { getState(): unknown } | undefined;
}

/** Shows the customer what he buys and how he pays. Without a window every call is dropped. */
export class SecondDisplayClient {
  readonly #host: SecondDisplayHost;
  readonly #bus: BusClient<SecondDisplayOperations>;
  #window: Window | undefined;
  /** Counts what is shown in place of the receipt: a picture that is ready too late belongs to an older count. */
  #generation = 0;

  constructor(host: SecondDisplayHost, bus: BusClient<SecondDisplayOperations>) {
    this.#host = host;
    this.#bus = bus;
  }

  get isConnected() {
    return this.#window !== undefined;
  }

  /** Opens the window on this part of the desktop; `onClosed` hears when somebody else has closed it. */
  open({ x, y }: SecondaryDisplay['bounds'], onClosed: () => void) {
    // While a window is open, a second call does nothing, and its `onClosed` is not kept.
    if (this.#window) return;
    const opened = window.open(PAGE, '_blank', `x=${x},y=${y}`);
    // `window.open` gives null when no window came about; the client then stays unconnected and
    // `onClosed` is not called.
    if (!opened) return;
    this.#window = opened;
    opened.addEventListener('load', () => this.#bringUpToDate());
    const timer = setInterval(() => {
      // After `close()` the field no longer holds this window, so the timer ends without calling
      // `onClosed`. Comparing with `opened` also keeps an old timer from watching a newer window.
      if (this.#window !== opened) return clearInterval(timer);
      if (!opened.closed) return;
      clearInterval(timer);
      this.#window = undefined;
      // Makes a picture still being drawn stale. The window is already forgotten here, so the
      // entry says `connected: false`.
      this.#next('Второй дисплей: окно закрыто');
      onClosed();
    }, CLOSED_CHECK);
  }

  close() {
    // Counts before the check, so a drawing under way is dropped even if no window is open.
    this.#next('Второй дисплей: закрытие окна запрошено');
    if (!this.#window) return;
    this.#window.close();
    this.#window = undefined;
    log('info', 'Экран отключен');
  }

  showPayQrCode(text: string) {
    void this.#draw(text, PAYMENT_CODE, { qrFingerprint: qrFingerprint(text) });
  }

  showTestQrCode() {
    void this.#draw('Test code', TEST_CODE, {});
  }

  /** Shows a picture that is ready, by its data address. */
  showQrCode(qrCodeSrc: string) {
    // Raising the count keeps an earlier drawing that finishes later from replacing this picture.
    this.#next('Второй дисплей: передача изображения QR', () => ({ imageFingerprint: qrFingerprint(qrCodeSrc) }));
    this.#send((bus) => bus.setStep({ qrCodeSrc }));
  }

  showStart() {
    this.#next('Второй дисплей: сброс QR запрошен');
    this.#send((bus) => bus.resetStep());
  }

  showResult(result: PaymentResult) {
    this.#next('Второй дисплей: показ результата запрошен', () => ({ result }));
    this.#send((bus) => bus.setStep(result), `Результат оплаты: ${result}`);
  }

  enableQrPay(isEnabled: boolean) {
    // Leaves the count alone, as `setReceipt` and `clearReceipt` do: a QR code being drawn
    // meanwhile still appears.
    this.#send((bus) => bus.setQrPayEnabled(isEnabled), `Qr оплата: ${isEnabled}`);
  }

  setReceipt(receipt: Receipt) {
    this.#send((bus) => bus.setReceipt(toDisplayReceipt(receipt)));
  }

  clearReceipt() {
    this.#logStep('Второй дисплей: очистка чека запрошена');
    this.#send((bus) => bus.clearReceipt(), 'Чек очищен');
  }

  #bringUpToDate() {
    const { ac, receiptReducer } = this.#host;
    // Paying by QR counts as switched off while the remote settings are absent or silent about it.
    this.enableQrPay(ac?.remoteSettings.uiControl?.qrPayEnabled ?? false);
    const receipt = receiptReducer?.getState() as Receipt | undefined;
    if (receipt) this.setReceipt(receipt);
  }

  async #draw(text: string, texts: typeof PAYMENT_CODE, details: object) {
    // The first drawing takes 1. If another starts before it is done, that one takes 2, and the
    // first then finds 1 against 2 and gives way.
    const generation = ++this.#generation;
    // A function, so the two counts are compared when it is called and not when the drawing
    // starts.
    const step = () => ({
      generation,
      currentGeneration: this.#generation,
      stale: generation !== this.#generation,
      ...details,
    });
    logQrPayment(texts.started, () => ({ generation, ...details }));
    try {
      // Loaded only when a code is drawn, and inside the `try`, so a failed import is reported
      // like a failed drawing.
      const { default: QRCode } = await import('qrcode');
      // Scaled by the pixel ratio: at a ratio of 2 the picture is twice QrCodeSize wide.
      const picture = await QRCode.toDataURL(text, { width: QrCodeSize * devicePixelRatio });
      logQrPayment(texts.ready, () => ({ ...step(), imageFingerprint: qrFingerprint(picture) }));
      // Stands after the log entry, so a picture that came too late is recorded though not shown.
      if (generation !== this.#generation) return;
      if (texts === PAYMENT_CODE) log('info', 'QR-код отображён на экране');
      // This raises the count once more: a drawing that began at 1 leaves it at 2.
      this.showQrCode(picture);
    } catch (failure) {
      logQrPayment(texts.failed, step);
      // The failure of an outdated drawing stays in the QR log and does not reach the client's
      // own.
      if (generation === this.#generation) log('error', `${texts.advice}${(failure as Error).stack ?? failure}`);
    }
  }

  #next(event: string, details?: () => object) {
    // Counted before logging, so the entry carries the new number.
    this.#generation++;
    this.#logStep(event, details);
  }

  #logStep(event: string, details: () => object = () => ({})) {
    logQrPayment(event, () => ({ generation: this.#generation, connected: this.isConnected, ...details() }));
  }

  /** Nobody waits for the customer's display. */
  #send(call: (bus: BusClient<SecondDisplayOperations>) => Promise<void>, record?: string) {
    // A call without a window is dropped and not queued; `#bringUpToDate` makes up for the receipt
    // and the QR setting when a window loads.
    if (!this.#window) return;
    if (record) log('info', record);
    // A rejected call ends here in the log, so callers need not handle it.
    call(this.#bus).catch((failure) => logger.error('Второй дисплей не получил сообщение', failure));
  }
}
