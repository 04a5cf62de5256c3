import { logger } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import type { MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { ReceiptDocument } from './document.ts';
import type { Register } from './register.ts';

/** Milliseconds that a paid receipt waits for the checks that its codes still lack. */
const LONGEST_CHECK = 10_000;
const PAUSE = 100;

/** What a register was asked about marking codes over this connection: what it knew before went with the last one. */
export class MarkChecks {
  readonly #register: Register;
  /** The codes for the next receipt, whatever has come of their checks. */
  readonly #asked = new Set<string>();
  /** The code whose check has begun and is not taken over yet. */
  #inCheck: string | undefined;

  constructor(register: Register) {
    this.#register = register;
  }

  async begin(request: MarkValidationRequest): Promise<MarkValidationStatus> {
    this.#asked.add(request.mark);
    const status = await this.#register.checkMark(request);
    if (status === 'IN_PROGRESS') this.#inCheck = request.mark;
    return status;
  }

  async accept(): Promise<void> {
    await this.#register.acceptMark();
    this.#inCheck = undefined;
  }

  async cancel(): Promise<void> {
    this.#inCheck = undefined;
    await this.#register.cancelMark();
  }

  async clear(): Promise<void> {
    this.#inCheck = undefined;
    this.#asked.clear();
    await this.#register.clearMarks();
  }

  /**
   * Checks the codes that another connection has checked, or none: the paper says of each code what the register that
   * prints it knows. The receipt is paid, and comes out whatever becomes of that.
   */
  async complete({ lines, type, cashier }: ReceiptDocument): Promise<void> {
    const missing = lines.filter(({ mark }) => mark && (!this.#asked.has(mark.value) || this.#inCheck === mark.value));
    const end = performance.now() + LONGEST_CHECK;
    for (const { mark, quantity, uom, position } of missing) {
      if (performance.now() > end) return;
      const request = {
        mark: mark!.value,
        cashier: { name: cashier },
        quantity: quantity.toFixed(),
        isRefund: type === 'return',
        uom,
        packQuantity: position?.packSize,
      };
      await this.#checkUntil(end, request).catch((failure) =>
        logger.error(`Код маркировки ${request.mark} не проверен перед печатью чека`, failure),
      );
    }
  }

  /** Whoever gives these goods back has them checked anew. */
  forget({ lines }: ReceiptDocument): void {
    for (const { mark } of lines) if (mark) this.#asked.delete(mark.value);
  }

  async #checkUntil(end: number, request: MarkValidationRequest): Promise<void> {
    // The register may still hold codes of an earlier connection, and would refuse them now.
    if (this.#asked.size === 0) await this.clear();
    else if (this.#inCheck) await this.cancel();
    let status = await this.begin(request);
    while (status === 'IN_PROGRESS' && performance.now() < end) {
      await delay(PAUSE);
      status = await this.#register.markStatus!();
    }
    await (status === 'IN_PROGRESS' ? this.cancel() : this.accept());
  }
}
