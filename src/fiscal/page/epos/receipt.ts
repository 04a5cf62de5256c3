/*
 * Turns a receipt record into calls of the E-POS module, and the module's answer into a receipt
 * result. `#send` picks the call by receipt type and way of payment; `makeParameters` builds the
 * items, splitting marked positions before the points are shared, with money in tiyin (hundredths)
 * and quantities in thousandths. Failures arrive as `UzposError` codes, and `handleErrors` decides
 * which of them an operation may recover from. The operations are arrow fields because `bus.ts`
 * takes them off the instance and passes them on alone, where an ordinary method would lose
 * `this`.
 */
import { format, isValid, parseISO } from 'date-fns';
import { Decimal } from '#shared/domain/decimal.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { Allocate, fromKopecks, toKopecks } from '#shared/domain/money.ts';
import { UzposError } from '#shared/errors/application-exceptions.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import type { FiscalDevice } from '../../operations.ts';
import type { FiscalReceiptRecord, ReceiptDetailsUz, ReceiptPosition, ReceiptResult } from '../../records.ts';
import { calcBonusPoint, shareOwnPoints } from './bonus.ts';
import type { EposAnswer, UzEposApiClient } from './client.ts';
import { eposError, getEposErrorCode } from './errors.ts';

type Request = { readonly rec: FiscalReceiptRecord };
/** A position, or what one marking code of it stands for. */
type Item = ReceiptPosition & { readonly label?: string };

/**
 * Rounds to whole tiyin, unlike `exactly`, which keeps a fraction if there is one.
 */
const tiyin = (sum: number) => Math.round(sum * 100);
/** Binary numbers would add a noise to what is whole. */
const exactly = (value: number | Decimal, times: number) => new Decimal(value).times(times).toNumber();

/** Pieces that a discount can't be shared by evenly take whole tiyin, and keep its sum. */
function shareDiscount(pieces: readonly Item[]): Item[] {
  // The pieces are copies of one position, so the first one's discount, which is for a single
  // piece, speaks for all. The list must not be empty.
  const { discount = 0 } = pieces[0]?.positionDetails ?? {};
  // A discount of 0.335 on each of two pieces makes 67 tiyin. Two can't share that evenly, so one
  // piece takes 34 and the other 33.
  const sum = toKopecks(new Decimal(discount).times(pieces.length));
  if (sum % pieces.length === 0) return [...pieces];
  const shares = Allocate(
    sum,
    pieces.map(() => 1),
  );
  return pieces.map((piece, index) => {
    const own = fromKopecks(shares[index]!);
    // Price and discount change by opposite amounts, so the price before discount stays as it was:
    // 4.665 + 0.335 and 4.66 + 0.34 are both 5.
    return {
      ...piece,
      price: new Decimal(piece.price).plus(discount).minus(own).toFixed(),
      positionDetails: { ...piece.positionDetails, discount: own.toFixed() },
    };
  });
}

/**
 * Compared with `undefined` because 0 is a valid `payType`; a test for truth would send such a
 * sale as a cash one.
 */
const isPaidByApp = ({ receiptDetails }: FiscalReceiptRecord) => receiptDetails?.payType !== undefined;

/** What every request tells of the seller. */
function mapSeller({ receiptDetails, cashier }: FiscalReceiptRecord) {
  const { legalTitle, address, inn, printerSize } = receiptDetails ?? ({} as Partial<ReceiptDetailsUz>);
  return {
    companyName: legalTitle,
    companyAddress: address,
    companyINN: inn,
    staffName: cashier.name,
    printerSize,
  };
}

/**
 * An empty contact becomes `undefined`, which JSON leaves out of the request.
 */
const mapBuyer = ({ counterparty }: FiscalReceiptRecord) => ({ phoneNumber: counterparty?.emailOrPhone || undefined });

/** The fiscal operations that the module of Uzbekistan answers. */
export class UzEposFiscalApiClient {
  /**
   * These are compared with `failure.code`, so they must be codes that `getEposErrorCode` can
   * return; a name it doesn't know would become `ERROR_UNKNOWN` and match unrelated failures.
   */
  readonly zReportOpenErr = getEposErrorCode('ERROR_ZREPORT_IS_ALREADY_OPEN');
  readonly zReportNotOpenErr = getEposErrorCode('ERROR_ZREPORT_IS_NOT_OPEN');
  readonly zReportEmptyErr = getEposErrorCode('ERROR_CURRENT_ZREPORT_IS_EMPTY');
  /** The same whatever the module is. */
  readonly eposConnection: FiscalDevice = {
    config: JSON.stringify({ keepConnection: true, ofdChannel: 1 }),
    fiscal: true,
    name: 'E-POS',
    port: '192.168.0.1',
    sn: '123123123',
    checkSize: '58',
  };
  readonly uzEposApiClient: UzEposApiClient;

  constructor(uzEposApiClient: UzEposApiClient) {
    this.uzEposApiClient = uzEposApiClient;
  }

  /** Registers the receipt; a shift that is still closed is opened for it. */
  receipt = (request: Request): Promise<ReceiptResult> => {
    // Reading the answer is part of the attempt, yet its `RECEIPT_REGISTERED` isn't among the
    // codes below, so a receipt that the module has taken isn't sent again.
    const register = async () => this.mapSaleResponse(await this.#send(request), request);
    // There is one retry at most: a failure to open the shift, or of the second attempt, goes
    // straight to the caller.
    return this.handleErrors(register, [this.zReportNotOpenErr], async () => {
      await this.uzEposApiClient.openZreport();
      return register();
    });
  };

  shift = (): Promise<void> => this.ignoreErrors(this.uzEposApiClient.openZreport, [this.zReportOpenErr]);

  /**
   * A report that isn't open or has no receipts leaves nothing to close, so both answers count as
   * done.
   */
  printZ = (): Promise<void> =>
    this.ignoreErrors(this.uzEposApiClient.closeZreport, [this.zReportNotOpenErr, this.zReportEmptyErr]);

  findTCP = async (): Promise<FiscalDevice> => {
    // The answer itself isn't used, but a failure rejects the search, so the device is reported
    // only when the module responds.
    await this.uzEposApiClient.getStatus();
    return this.eposConnection;
  };

  readVersion = async (): Promise<string> => (await this.uzEposApiClient.getVersion()).message ?? '';

  async #send(request: Request): Promise<EposAnswer> {
    const { rec } = request;
    // Taking the methods off the client works because they are arrow fields there, too.
    const { sale, saleEPS, refund, refundEPS } = this.uzEposApiClient;
    switch (rec.receiptType) {
      case 'Sale':
        return (isPaidByApp(rec) ? saleEPS : sale)(this.mapSaleRequest(request));
      case 'SaleReturn':
        return (isPaidByApp(rec) ? refundEPS : refund)(this.mapRefundRequest(request));
      default:
        throw new Error('Method not implemented.');
    }
  }

  mapSaleRequest({ rec }: Request) {
    const { payType, qrToken, cardType } = rec.receiptDetails ?? {};
    return {
      payType,
      qrToken,
      ...mapSeller(rec),
      params: this.makeParameters(rec),
      extraInfo: { cardType },
      ...mapBuyer(rec),
    };
  }

  mapRefundRequest({ rec }: Request) {
    return {
      ...mapSeller(rec),
      params: this.makeParameters(rec),
      refundInfo: this.mapSaleFRDoc(rec.receiptDetails?.frDocUz),
      payType: rec.receiptDetails?.payType,
      ...mapBuyer(rec),
    };
  }

  /** The sale that a refund takes back. */
  mapSaleFRDoc(sale: ReceiptDetailsUz['frDocUz']) {
    // `receiptSeq` is filled only when the module gave a number; otherwise its text is in
    // `fiscalDocumentNumber`. The module thus gets back the type it sent. Dropping all but the
    // digits turns the stored date into the fourteen digits of the module again.
    const { fnNumber = '', fiscalDocumentNumber = '', receiptSeq, fiscalSign = '', fiscalDateTime = '' } = sale ?? {};
    return {
      terminalId: fnNumber,
      receiptSeq: receiptSeq ?? fiscalDocumentNumber,
      fiscalSign,
      dateTime: fiscalDateTime.replace(/\D/g, ''),
    };
  }

  makeParameters(rec: FiscalReceiptRecord) {
    const isMarked = ({ marks }: ReceiptPosition) => marks !== undefined && marks.marks.length > 0;
    // Unmarked positions go first, so the items don't keep the order of the receipt. An empty list
    // of marks counts as unmarked, which guarantees `sliceMarksInPosition` at least one code.
    const items: readonly Item[] = [
      ...rec.positions.filter((position) => !isMarked(position)),
      ...rec.positions.filter(isMarked).flatMap((position) => this.sliceMarksInPosition(position)),
    ];
    return {
      paycheckNumber: rec.receiptDetails?.paycheckNumber,
      ...this.calcReceivedPaid(rec),
      items: calcBonusPoint(items).map((item) => this.makeItem(item)),
    };
  }

  /** One item for each marking code; with fewer codes than pieces the first one stands for all. */
  sliceMarksInPosition(position: ReceiptPosition): readonly Item[] {
    const labels = (position.marks?.marks ?? []).map(({ value }) => (value === NO_CODE ? '' : value));
    const quantity = toNumber(position.quantity);
    if (labels.length < quantity) return [{ ...position, label: labels[0] }];
    // With more codes than units the quantity is divided: 2 units with 4 codes make four items of
    // 0.5. The discount is shared only when each item is exactly one unit, since it is stated per
    // unit.
    const items = labels.map((label) => ({ ...position, label, quantity: quantity / labels.length }));
    return shareOwnPoints(labels.length === quantity ? shareDiscount(items) : items);
  }

  makeItem({ name, label = '', positionDetails: details, ...position }: Item) {
    // Thrown while the request is still being built, so nothing has reached the module yet.
    if (!details) throw eposError(getEposErrorCode('ERROR_FIELD'));
    const quantity = toNumber(position.quantity);
    const vatPercent = toNumber(details.vatPercent);
    // Price and discount are per unit and are multiplied up to the line; `other` already belongs
    // to the whole line and is only converted.
    const discount = exactly(new Decimal(details.discount ?? 0).times(quantity), 100);
    const price = tiyin(toNumber(details.priceWithoutDiscount) * quantity);
    const other = exactly(toNumber(details.other), 100);
    // The tax is contained in the price, so it is taken out of what remains after discount and
    // points: (500000 − 50000) × 12 / 112 ≈ 48214.29 tiyin. It isn't rounded.
    return {
      discount,
      price,
      barcode: details.barcode,
      amount: exactly(quantity, 1000),
      vatPercent,
      vat: ((price - discount - other) * vatPercent) / (vatPercent + 100),
      name,
      label,
      classCode: details.classCode,
      other,
      ownerType: details.ownerType,
      packageCode: details.packageCode,
    };
  }

  calcReceivedPaid(rec: FiscalReceiptRecord) {
    const { payment, prepaid, receiptDetails } = rec;
    if (isPaidByApp(rec)) {
      // An application pays everything in one sum, so the prepaid part is added here, while cash
      // and card are sent as zeros.
      const paid = new Decimal(toNumber(payment.sum)).plus(toNumber(prepaid));
      return { receivedCash: 0, receivedCard: 0, receivedEps: exactly(paid, 100) };
    }
    const { cash, nonCash } = receiptDetails?.prepaidDetails ?? {};
    // Each prepaid part joins its own kind of payment before rounding, so each sum is rounded
    // once.
    return {
      receivedCash: tiyin(toNumber(cash) + toNumber(payment.cash)),
      receivedCard: tiyin(toNumber(nonCash) + toNumber(payment.nonCash)),
    };
  }

  /** By now the module has the receipt, and maybe the customer's money: an answer without numbers changes nothing. */
  mapSaleResponse({ info }: EposAnswer, { rec }: Request): ReceiptResult {
    const { terminalId, receiptSeq, fiscalSign, dateTime } = info ?? {};
    // A missing or malformed date leaves both parts undefined. The text built from them can't be
    // parsed, so it fails the same check as an impossible date.
    const [, day, time] = /^(\d{8})(\d{6})$/.exec(String(dateTime)) ?? [];
    const moment = parseISO(`${day}T${time}`);
    // The number is compared with `undefined`, so that 0 still passes as a receipt number.
    if (!terminalId || receiptSeq === undefined || !fiscalSign || !isValid(moment))
      throw eposError('RECEIPT_REGISTERED');
    return {
      lastdoc: {
        fnNumber: terminalId,
        fiscalSign,
        fiscalDocumentNumber: String(receiptSeq),
        receiptSeq: typeof receiptSeq === 'number' ? receiptSeq : undefined,
        fiscalDateTime: format(moment, 'yyyy-MM-dd HH:mm:ss'),
        num: String(receiptSeq),
        sum: String(rec.amount),
      },
      fiscalParams: {},
    };
  }

  async handleErrors<T>(call: () => Promise<T>, codes: readonly string[], fallback: () => T | Promise<T>): Promise<T> {
    try {
      // The `await` matters: returning the bare promise would let its rejection get past this
      // `catch`.
      return await call();
    } catch (failure) {
      if (failure instanceof UzposError && codes.includes(failure.code)) return fallback();
      throw failure;
    }
  }

  ignoreErrors = (call: () => Promise<unknown>, codes: readonly string[]): Promise<void> =>
    this.handleErrors<void>(
      async () => void (await call()),
      codes,
      () => {},
    );
}
