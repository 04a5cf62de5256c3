import { MARKED_SAMPLES } from './sample-goods.ts';

const GS = '\u001D';
const LONG_AGO = '2020-01-01T00:00:00.000Z';

/** What the marking system knows of one code, by the names of its answer. */
export type CodeFacts = Record<string, unknown>;

const GOOD: CodeFacts = {
  valid: true,
  verified: true,
  found: true,
  realizable: true,
  utilised: true,
  isOwner: true,
  isBlocked: false,
  isTracking: true,
  sold: false,
  errorCode: 0,
};

/** The beginning of a code's serial tells its fate, so that every product has one of each kind. */
const FATES: Record<string, CodeFacts> = {
  SOLD: { sold: true },
  BLOCK: { isBlocked: true },
  EXPIR: { expireDate: LONG_AGO },
  LOST: { found: false, valid: false },
  ALIEN: { isOwner: false },
};

/** The product groups whose codes have rules of their own. */
const GROUPS: Record<string, number> = { TOBACCO: 3, OTP: 12 };

function groupOf(gtin = ''): number | undefined {
  const isIts = (barcode?: string) => barcode?.padStart(14, '0') === gtin;
  return GROUPS[MARKED_SAMPLES.find(({ barcode, sold }) => isIts(barcode) || isIts(sold?.carton))?.markType ?? ''];
}

/** What names the item: the answers leave out the rest of the code. */
function itemOf(code: string): string {
  const text = code.startsWith(GS) ? code.slice(1) : code;
  return /^01\d{14}21/.test(text) ? text.split(GS)[0]! : text.slice(0, 21);
}

/** The marking system's book of codes. Every code is a good one until something happens to it. */
export class MarkedCodes {
  readonly #changes = new Map<string, CodeFacts>();
  /** How many items of each opened pack were sold. */
  readonly #taken = new Map<string, number>();

  facts(code: string): CodeFacts {
    const item = itemOf(code);
    const serial = /^01\d{14}21/.test(item) ? item.slice(18) : item.slice(14);
    const fate = Object.entries(FATES).find(([word]) => serial.toUpperCase().startsWith(word))?.[1];
    const gtin = /\d{14}/.exec(item.replace(/^01(?=\d{14}21)/, ''))?.[0];
    const group = groupOf(gtin);
    return {
      cis: item,
      gtin,
      ...(group && { groupIds: [group] }),
      ...GOOD,
      ...fate,
      ...this.#changes.get(item),
    };
  }

  change(code: string, facts: CodeFacts): void {
    const item = itemOf(code);
    this.#changes.set(item, { ...this.#changes.get(item), ...facts });
  }

  /** A code that was paid for, or brought back, leaves circulation or returns to it. */
  setSold(codes: readonly string[], sold: boolean): void {
    for (const code of codes) this.change(code, { sold });
  }

  /** An opened pack leaves circulation with its last item. */
  takeItems(code: string, items: number, itemsInPack: number): void {
    const taken = (this.#taken.get(itemOf(code)) ?? 0) + items;
    this.#taken.set(itemOf(code), taken);
    this.setSold([code], taken >= itemsInPack);
  }
}
