/*
 * Puts one item into the receipt that the host holds, as a new row or as more of a row already
 * there. An empty receipt first has the codes of the one before cleared away. After that the
 * receipt is read once, and tax system, stock and limits are checked before a row is built, so a
 * refusal there leaves the rows as they were. Pack and counter together decide both the base
 * quantity that is checked and the price of a counted unit. The changed receipt is stored, and
 * only then are the marks of this addition handed over.
 */
import type { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isMilkWithWeight } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { logger } from '#shared/logger/logger.ts';
import { baseQuantity, countedPack } from './base-quantity.ts';
import type { Counter } from './counters.ts';
import {
  FrTaxSystemMismatchException,
  InvalidDemandPositionQuantity,
  InvalidPositionsCount,
  InvalidPositionsCountForSerialItem,
  UnexpectedReceiptTypeToChange,
} from './exceptions.ts';
import type { ReceiptHost } from './host.ts';
import { find, type Newcomer } from './merge.ts';
import { handOverMarks } from './operations/marks.ts';
import { clearRegisterMarks, taxSystemNotSupported } from './operations/register.ts';
import { writtenRow } from './operations/rows.ts';
import { storeReceipt } from './operations/store.ts';
import { OfflinePosition, OnlinePosition, type ReceiptPosition } from './positions.ts';
import { withFields } from './produce.ts';
import type { OfflineReceipt, OnlineReceipt, Receipt } from './receipts.ts';
import { assertEnoughStock } from './stock-check.ts';

export interface Addition {
  readonly item: Item;
  readonly counter: Counter;
  /** The unit price that the tobacco rules fixed. */
  readonly mrcPrice?: Decimal;
  /** The pack that beer on tap is poured by. */
  readonly packId?: string;
  /** The cashier's own price and discount. */
  readonly priceOverride?: Decimal;
  readonly manualDiscount?: Discount;
  /** The cashier changed price or discount: the row stays for itself. */
  readonly preventMerge?: boolean;
}

/** What the receipt's buyer gets off a product by himself. */
export function automaticDiscount({ ac }: ReceiptHost, item: Item, { counterparty }: Receipt): Discount {
  // The manager is asked about this item alone. No answer, zero or a negative percent all become
  // ZeroDiscount.
  const percent = ac.discountManager.computeItems([item], counterparty?.counterparty).get(item.id);
  return percent?.gt(0) ? { type: 'PERCENT', value: percent } : ZeroDiscount;
}

/** Puts one item into the current receipt. */
export class AddPositionExecutor {
  readonly #host: ReceiptHost;
  readonly #addition: Addition;

  constructor(host: ReceiptHost, addition: Addition) {
    this.#host = host;
    this.#addition = addition;
  }

  async addPosition(): Promise<void> {
    const host = this.#host;
    const { ac } = host;
    const { item, counter } = this.#addition;
    await this.#beginReceipt();

    // From here to the store nothing waits, so that no scan or mark result in between is lost.
    const receipt = host.getState();
    const { deviceSettings, stockSettings } = ac.remoteSettings;
    // May still be undefined when neither the item nor the device settings name one; the row below
    // then takes the first tax system of the register.
    const taxSystem = item.taxSystem ?? deviceSettings.defaultTaxSystem;
    if (taxSystemNotSupported(host, taxSystem)) throw new FrTaxSystemMismatchException();

    const pack = this.#calculatePack();
    const counted = { counter, pack, assortment: item.imprint };
    const quantity = baseQuantity(counted);
    // In base units, with what the receipt already holds of the same product: 2 packs of 10 beside
    // 5 loose pieces make 20 + 5 = 25. The limits on quantity below look at this sum, not at the
    // newcomer alone.
    const wholeQuantity = quantity.plus(receiptItemQuantity(receipt, item));
    if (item.isSerialTrackable && wholeQuantity.gt(CONSTANTS.maxPositionsCount)) {
      throw new InvalidPositionsCountForSerialItem();
    }
    const stockCorrection = receipt.stockCorrection();
    // Without stock settings both switches are off.
    const { controlShippingStock = false, allowSalesFromReserve = false } = stockSettings ?? {};
    const stock = { availability: item.available(ac, stockCorrection), stockCorrection };
    assertEnoughStock(
      { item, quantity, ...stock, isDemand: receipt.isDemand, controlShippingStock, allowSalesFromReserve },
      log,
    );
    if (wholeQuantity.gt(CONSTANTS.maxQuantity)) throw new InvalidDemandPositionQuantity();
    if (receipt.positions.length >= CONSTANTS.maxPositionsCount) throw new InvalidPositionsCount();

    const row = {
      item,
      counter,
      price: this.#calculatePrice(pack),
      isPaidPrice: this.#isPaidPrice(receipt) || undefined,
      pack,
      taxSystem: taxSystem ?? ac.localSettings.fr?.taxSystems?.[0],
      countryFieldsUz: item.assortment.countryFieldsUz,
    };
    let written: OfflinePosition | OnlinePosition;
    // The kind decides which class of row is made; a receipt of any other kind is refused before
    // anything is stored.
    if (receipt.kind === 'OfflineReceipt') written = await this.#addOfflinePosition(receipt, row);
    else if (receipt.kind === 'OnlineReceipt') written = await this.#addOnlinePosition(receipt, row);
    else throw new UnexpectedReceiptTypeToChange(receipt.kind);

    // A merged row also holds marks from earlier scans. Matching by value picks out just the codes
    // that this addition brought.
    const codes = new Set(counter.marks.map(({ value }) => value));
    handOverMarks(host, 'addition', [written], ({ value }) => codes.has(value));
  }

  /** The first row of a receipt: nobody needs the codes of the one before any more. */
  async #beginReceipt(): Promise<void> {
    // Reads the state anew at each call, because the receipt can change while the register is
    // being cleared.
    const isEmpty = () => this.#host.getState().positions.length === 0;
    if (!isEmpty()) return;
    await clearRegisterMarks(this.#host);
    // Another scan may have been first, and its codes are in the queue.
    if (isEmpty()) await this.#host.ac.validationQueue.clean();
  }

  #calculatePack(): Pack | undefined {
    const { item, counter, packId } = this.#addition;
    const { markType, packagingType, uom, packs } = item.imprint;
    if (item.isOnTapBeer) return packs.find(({ id }) => id === packId);
    // The pack is only noted on the row here: countedPack ignores it for this kind of counter, so
    // neither quantity nor price is multiplied by it.
    if (counter.kind === 'QuantityWithMark') {
      return isMilkWithWeight(markType, packagingType, uom) ? undefined : packs[0];
    }
    // A plain quantity has no codes to find a pack by, so it counts base units.
    if (counter.kind !== 'Marks') return undefined;
    const codes = counter.marks.map(({ value }) => value);
    return findScannedPack(item.imprint, codes);
  }

  /** Of one counted unit: of a pack where the row counts packs. */
  #calculatePrice(pack: Pack | undefined): Decimal {
    const { item, counter, priceOverride, mrcPrice } = this.#addition;
    // Taken as it is, without multiplying by the pack, so it must already be the price of one
    // counted unit. A price of zero counts too, since a Decimal object is truthy.
    if (priceOverride) return priceOverride;
    const unitPrice = (counter.kind === 'Marks' && mrcPrice) || item.itemPrice(this.#host.ac);
    const counted = countedPack({ counter, pack, assortment: item.imprint });
    // With a unit price of 120 and a pack of 10 the row's price is 1200, and a counter of 2 then
    // means two packs.
    return counted ? unitPrice.times(counted.quantity) : unitPrice;
  }

  #isPaidPrice = ({ isDemand }: Receipt): boolean => !isDemand && this.#addition.priceOverride !== undefined;

  /**
   * The cashier's discount comes first, even one of type ZERO, which so keeps the automatic one
   * away. A price of the cashier's own takes no automatic discount either, unless the receipt is a
   * demand.
   */
  #resolveDiscount(receipt: Receipt): Discount {
    const { item, manualDiscount } = this.#addition;
    if (manualDiscount) return manualDiscount;
    if (this.#isPaidPrice(receipt)) return ZeroDiscount;
    return automaticDiscount(this.#host, item, receipt);
  }

  async #addOfflinePosition(receipt: OfflineReceipt, row: NewRow): Promise<OfflinePosition> {
    const { manualDiscount } = this.#addition;
    const discount = this.#resolveDiscount(receipt);
    // The discount takes part in the search for a matching row only under editor merge. A new row
    // gets it either way.
    const { positions, written, isMerged } = this.#place(
      receipt.positions,
      this.#host.usesEditorMerge() ? { ...row, discount } : row,
      () => new OfflinePosition({ ...row, discount }),
    );
    await storeReceipt(this.#host, withFields(receipt, { positions }));
    // A merge changes nothing but the counter, so the discount resolved above is dropped and the
    // old row's stays in force.
    logger.info('Позиция записана в чек при добавлении', {
      ...writtenRow(written),
      discountSource: isMerged ? 'existingPosition' : manualDiscount ? 'editor' : 'automatic',
    });
    return written;
  }

  /**
   * Online rows are made without a discount, so none is resolved here.
   */
  async #addOnlinePosition(receipt: OnlineReceipt, row: NewRow): Promise<OnlinePosition> {
    const { positions, written } = this.#place(receipt.positions, row, () => new OnlinePosition(row));
    await storeReceipt(this.#host, withFields(receipt, { positions }));
    return written;
  }

  /** The rows with the newcomer in one of them, or with a new row behind them. */
  #place<P extends OfflinePosition | OnlinePosition>(rows: readonly P[], newcomer: Newcomer, create: () => P) {
    // The cashier's wish to keep the row apart counts only under editor merge.
    const mayMerge = !(this.#host.usesEditorMerge() && this.#addition.preventMerge);
    const index = mayMerge ? find(rows, newcomer) : -1;
    // An index of -1 gives undefined, which leads to a new row.
    const old = rows[index];
    this.#logStack(newcomer, index);
    if (!old) {
      const written = create();
      return { written, isMerged: false, positions: [...rows, written] };
    }
    // The old row keeps its price and other fields, and its counter's kind decides how the two are
    // added. Marks with codes A and B plus a repeated B stay at two codes and a quantity of 2.
    const written = withFields<OfflinePosition | OnlinePosition>(old, {
      counter: old.counter.add(newcomer.counter),
    }) as P;
    // Makes a new array and leaves the receipt's own untouched; the row keeps its place.
    return { written, isMerged: true, positions: rows.with(index, written) };
  }

  #mergeReason(isMerged: boolean): string {
    const usesEditorMerge = this.#host.usesEditorMerge();
    if (isMerged) {
      return usesEditorMerge ? 'найдена строка с совпадающими ценой и скидкой' : 'найдена строка с совпадающей ценой';
    }
    // Follows the same condition as in #place, so that the logged reason is the one that really
    // kept the rows apart.
    return usesEditorMerge && this.#addition.preventMerge
      ? 'кассир изменил цену или скидку'
      : 'подходящая строка не найдена';
  }

  #logStack({ item, price, discount }: Newcomer, index: number): void {
    const isMerged = index >= 0;
    log(
      [
        isMerged ? 'Позиция стекается' : 'Позиция не стекается',
        `товар="${item.name}" id=${item.id}`,
        `цена=${price.toFixed()}`,
        `скидка=${discount ? `${discount.type}:${discount.value.toFixed()}` : 'не учитывается'}`,
        `причина=${this.#mergeReason(isMerged)}`,
        `индекс=${index}`,
        `preventMerge=${this.#addition.preventMerge === true}`,
      ].join('; '),
    );
  }
}

/**
 * Leaves the discount out, because offline receipts add it later and online ones do not use it.
 */
type NewRow = Omit<Newcomer, 'discount'> & Pick<OfflinePosition, 'taxSystem' | 'countryFieldsUz'>;

/** How much of a product a receipt holds, in base units. */
function receiptItemQuantity(receipt: Receipt, { id }: Item): Decimal {
  const rows: readonly ReceiptPosition[] = receipt.positions;
  // Each row is converted with its own pack before summing, so rows that count packs and rows that
  // count pieces can be added together.
  return sumBy(
    rows.filter(({ assortment }) => assortment.id === id),
    baseQuantity,
  );
}

/**
 * Also handed to the stock check, so its messages come out under the same logger name.
 */
const log = (message: string) =>
  logger.log({ logger: 'ADD POSITION EXECUTOR', moment: Date.now(), level: 'info', message });
