import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Mark, mapMarks } from '../counters.ts';
import type { ReceiptHost } from '../host.ts';
import type { ReceiptPosition } from '../positions.ts';
import { withFields } from '../produce.ts';
import type { Receipt } from '../receipts.ts';

type ChangeMark = (mark: Mark) => Mark;

/** The row with changed marks, or the same row when none changed. */
export function changeRowMarks<P extends ReceiptPosition>(row: P, change: ChangeMark): P {
  const { counter } = row;
  return counter.marks.every((mark) => change(mark) === mark)
    ? row
    : (withFields<ReceiptPosition>(row, { counter: mapMarks(counter, change) }) as P);
}

function changeAll<P extends ReceiptPosition>(rows: readonly P[], change: ChangeMark): readonly P[] {
  const changed = rows.map((row) => changeRowMarks(row, change));
  return changed.every((row, index) => row === rows[index]) ? rows : changed;
}

/** The receipt with changed marks in every list that holds them, or the same receipt when none changed. */
function changeReceiptMarks(receipt: Receipt, change: ChangeMark): Receipt {
  if (receipt.kind !== 'OnlineRecalcReceipt') {
    return withFields<Receipt>(receipt, {
      positions: changeAll<ReceiptPosition>(receipt.positions, change),
    } as Partial<Receipt>);
  }
  const positions = changeAll(receipt.positions, change);
  return withFields(receipt, {
    positions,
    recalcPositions: changeAll(receipt.recalcPositions, change),
    originReceipt: withFields(receipt.originReceipt, { positions }),
  });
}

/** Keeps what is known by now of codes that come back from a wait with an older state. */
export function newestMarks(rows: readonly ReceiptPosition[]): ChangeMark {
  const known = new Map(rows.flatMap(({ counter }) => counter.marks.map((mark) => [mark.value, mark])));
  return (mark) => known.get(mark.value) ?? mark;
}

/** A receipt made before a wait, with the mark states of the current one. */
export const withNewestMarks = (receipt: Receipt, current: Receipt): Receipt =>
  changeReceiptMarks(receipt, newestMarks(current.positions));

/** The validation queue tells the state of a code. */
export function updateMarkStatus(
  host: ReceiptHost,
  code: string,
  status: string,
  chzCheckResult: ChzValidationData,
): void {
  const { status: chzStatus, data, error } = chzCheckResult;
  logger.info('Обновление статуса маркировки', code, status, chzStatus);
  const receipt = host.getState();
  const isInReceipt = receipt.positions.some(({ counter }) => counter.marks.some(({ value }) => value === code));
  if (!isInReceipt) {
    runInBackground(host.ac.validationQueue.removeMark(code), 'Код маркировки не убран из очереди проверки');
    return;
  }
  logger.info(
    `Обновление маркировки для КМ: ${code} | status: ${status} | chzStatus: ${chzStatus} | chzData: ${!!data} | chzError: ${!!error}`,
  );
  const changed = new Mark({ value: code, status, chzCheckResult });
  const isNews = (mark: Mark) =>
    mark.value === code && (mark.status !== status || mark.chzCheckResult !== chzCheckResult);
  const next = changeReceiptMarks(receipt, (mark) => (isNews(mark) ? changed : mark));
  if (next !== receipt) runInBackground(host.setState(next), 'Чек с новым состоянием кода маркировки не сохранён');
}

/** The store settings that send codes to the queue, beside a register of format 1.2. */
const HANDED_OVER_BY = {
  addition: ['sendMarksForCheck', 'cloud'],
  edit: ['sendMarksForCheck'],
  order: ['sendMarksForCheck', 'sendMarksToChestnyZnakOnCloud'],
  deferredReceipt: ['sendMarksToChestnyZnakOnCloud'],
} as const;

const ONE = new Decimal(1);

/** Has the new codes of the receipt's rows checked, each with the quantity that is printed beside it. */
export function handOverMarks(
  host: ReceiptHost,
  origin: keyof typeof HANDED_OVER_BY,
  rows: readonly Pick<ReceiptPosition, 'assortment' | 'counter' | 'pack'>[],
  isNew = (_mark: Mark) => true,
): void {
  const { localSettings, remoteSettings, validationQueue } = host.ac;
  const isHandedOver = localSettings.isFFD_V1_20 || HANDED_OVER_BY[origin].some((setting) => remoteSettings[setting]);
  const isBeerKz = host.isBeerKzEnabledForKz();

  const marks = rows.flatMap(({ assortment, counter, pack }) => {
    const { markType, packagingType, uom, partialDisposal } = assortment;
    const own = counter.marks.filter(isNew);
    if (isBeerKz && isOnTapBeer(markType, packagingType)) {
      for (const { value: mark } of own) updateMarkStatus(host, mark, 'SUCCESS', { mark, status: 'NOT_CHECKING' });
      return [];
    }
    const isPart = counter.kind === 'QuantityWithMark';
    // A code that the queue has had before would stay for good in the state that it had then.
    const codes = isHandedOver ? own : own.filter(({ chzCheckResult }) => chzCheckResult);
    return codes.map(({ value, chzCheckResult }) => ({
      mark: value,
      chzCheckResult,
      uom,
      quantity: isPart ? counter.quantity : ONE,
      packQuantity: isPart && partialDisposal ? pack?.quantity : undefined,
      checkCHZ: markType !== undefined && host.checkCHZ(markType, packagingType),
    }));
  });
  if (marks.length === 0) return;
  runInBackground(
    validationQueue.addMarks({
      marks,
      // A returned code counts as sold, which is right for it.
      isRefund: !host.getState().isDemand,
      sendResult: (mark, status, record) => updateMarkStatus(host, mark, status, record),
    }),
    'Коды маркировки не переданы на проверку',
  );
}

/** Forgets the codes of a row that is about to go, but for those that another row holds too: one keg serves many. */
export function removeMarksFromValidationQueue(host: ReceiptHost, row: ReceiptPosition): void {
  const others = host.getState().positions.filter(({ id }) => id !== row.id);
  const stays = new Set(others.flatMap(({ counter }) => counter.marks.map(({ value }) => value)));
  for (const { value } of row.counter.marks) {
    if (!stays.has(value)) {
      runInBackground(host.ac.validationQueue.removeMark(value), 'Код маркировки не убран из очереди проверки');
    }
  }
}
