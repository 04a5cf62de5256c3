import type { Counter } from '#receipt/counters.ts';
import { Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import { IncorrectMarkTypeFormat, MarkAlreadyInReceiptException } from '#receipt/exceptions.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { isSamePiece, marksService } from '#shared/domain/marks/service.ts';
import { fromKilograms } from '#shared/domain/weight.ts';
import { findByCode } from '../../desk/goods-source.ts';
import { Refusal } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';

/** One of the codes that a marked row needs. */
export type CodeRequest = {
  readonly item: LocalItem;
  readonly number: number;
  readonly count: number;
  /** Refuses a code that doesn't belong here. */
  check(code: string): Promise<void>;
};

/** Answers nothing when the cashier has no further code. */
type AskCode = (request: CodeRequest) => Promise<string | undefined>;

export const isPiece = ({ imprint }: LocalItem) => hasPackaging(imprint.packagingType, PackagingType.Piece);

/** The pack that carries the code of goods which are also sold piece by piece. */
export const codedPack = ({ imprint }: LocalItem) => (imprint.partialDisposal ? imprint.packs[0] : undefined);

export interface CodeEdges {
  readonly operations: Pick<ReceiptOperations, 'validatePositionWithMark'>;
  /** The register can print a part of a pack. */
  readonly canOpenPacks: boolean;
  readonly askCode: AskCode;
  /** Refuses to take more from a pack than is left in it. */
  refuseTooMuch(item: LocalItem, counter: Counter): Promise<void>;
}

/** Asks for the codes of an ordered product, one after the other; nothing when it can't be sold with any. */
export async function collectCodes(
  item: LocalItem,
  quantity: Decimal,
  { operations, canOpenPacks, askCode, refuseTooMuch }: CodeEdges,
): Promise<Counter | undefined> {
  const pack = codedPack(item);
  const coded = pack ? quantity.div(pack.quantity) : quantity;
  const isOpened = pack !== undefined && !coded.eq(coded.round(0));
  if (isOpened && !canOpenPacks) return undefined;
  const count = isPiece(item) ? coded.round(0, 3).toNumber() : 1;
  const codes: string[] = [];
  async function check(code: string) {
    operations.validatePositionWithMark(item, code);
    if (codes.some((other) => isSamePiece(other, code))) throw new MarkAlreadyInReceiptException();
    // It would count as one piece.
    if (findScannedPack(item.imprint, [code])?.id !== pack?.id) throw new Refusal(documentTxt('order.code-of-pack'));
    const rest = pack && quantity.minus(pack.quantity.times(codes.length));
    const mark = [Mark.from(code)];
    if (rest) await refuseTooMuch(item, rest.lt(pack.quantity) ? new QuantityWithMark(rest, mark) : new Marks(mark));
    const found = await findByCode(code);
    // A code that the shop doesn't know by itself belongs to the product that waits for one.
    if (found.length > 0 && found.every((product) => product.item.id !== item.id)) throw new IncorrectMarkTypeFormat();
  }
  while (codes.length < count) {
    const code = await askCode({ item, number: codes.length + 1, count, check });
    if (code === undefined) break;
    codes.push(code);
  }
  if (codes.length === 0) return undefined;
  const marks = codes.map(Mark.from);
  if (!isPiece(item)) {
    const weight = fromKilograms(marksService.getWeight(codes[0]!) ?? 0, item.imprint.uom);
    // What was ordered is a wish; a code may tell what lies on the counter.
    return new QuantityWithMark(weight?.gt(0) ? weight : quantity, marks);
  }
  // Without its last code an order of pieces has whole packs only.
  return isOpened && codes.length === count ? new QuantityWithMark(quantity, marks) : new Marks(marks);
}
