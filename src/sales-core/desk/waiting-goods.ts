import { runInBackground } from '#shared/logger/logger.ts';
import { type AlertHandle, showAlert } from '#ui-kit/index.ts';
import { askCashier } from '../ask-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

/** Milliseconds after which a waiting product says that it was heard, for how long, and how long nobody says it anew. */
const LONGEST_SILENCE = 300;
const WAIT_HINT = 3000;
const ONE_HINT = 2000;

/**
 * Whose turn it is: a customer pays, or the shift closes; what he has paid waits for its end; his receipt is open, and nobody
 * knows of money for it; the next one's receipt takes goods.
 */
export type Turn = 'busy' | 'held' | 'unpaid' | 'next';

/**
 * What becomes of a product: `kept` is the next customer's too, and the cashier has read so; `left` has ended with the shift.
 * A buyer's card waits for nobody.
 */
export type Fate = 'this' | 'next' | 'kept' | 'left' | 'card';

interface Waiting {
  readonly findName: () => Promise<string>;
  readonly settle: (fate: Fate) => void;
  /** The cashier has said whose it is. */
  isOfNext?: boolean;
  notice?: Promise<AlertHandle>;
}

const listed = (names: readonly string[]) =>
  [...new Set(names)].map((name) => `${names.filter((other) => other === name).length} × ${name}`).join('\n');

/**
 * Where the products wait that were scanned or chosen while a customer pays, or the shift closes. `look` is to be called
 * whenever the turn may have changed.
 */
export function createWaitingGoods(getTurn: () => Turn) {
  const waiting = new Set<Waiting>();
  let question: AbortController | undefined;
  let hint: (AlertHandle & { at: number }) | undefined;

  function end(one: Waiting, fate: Fate) {
    waiting.delete(one);
    void one.notice?.then(({ close }) => close());
    one.settle(fate);
  }

  /** The receipt is still open: are they this customer's, who wants one thing more, or the next one's? */
  async function askWhose(goods: readonly Waiting[]) {
    question = new AbortController();
    const { signal } = question;
    void hint?.close();
    hint = undefined;
    const names = await Promise.all(goods.map(({ findName }) => findName()));
    const isOfThis = await askCashier(
      {
        title: salePageTxt('whose.title'),
        text: salePageTxt('whose.text', { goods: listed(names) }),
        yes: salePageTxt('whose.this'),
        no: salePageTxt('whose.next'),
        mustBeAnswered: true,
      },
      signal,
    );
    question = undefined;
    // What was scanned behind the question belongs to the same customer.
    for (const one of isOfThis === undefined ? [] : waiting) {
      if (one.isOfNext) continue;
      if (isOfThis) end(one, 'this');
      else one.isOfNext = true;
    }
    look();
  }

  function look() {
    const turn = getTurn();
    if (turn !== 'unpaid') question?.abort();
    if (turn === 'busy') return;
    for (const one of waiting) {
      if (turn === 'next') end(one, one.notice ? 'kept' : 'next');
      else if (turn === 'held' || one.isOfNext) {
        one.notice ??= one
          .findName()
          .then((name) => showAlert({ type: 'info', content: salePageTxt('code.kept', { name }) }));
      }
    }
    const unasked = [...waiting].filter(({ isOfNext }) => !isOfNext);
    if (turn === 'unpaid' && unasked.length > 0 && !question)
      runInBackground(askWhose(unasked), 'Не ясно, чей это товар');
  }

  return {
    look,
    isEmpty: () => waiting.size === 0,
    /** Answers how to let go what waits by now, but for goods that the cashier has promised to the next customer. */
    prepareLeaving(): (() => void) | undefined {
      const goods = [...waiting].filter(({ isOfNext }) => !isOfNext);
      if (goods.length === 0) return undefined;
      return () => {
        for (const one of goods) if (waiting.has(one)) end(one, 'left');
      };
    },
    /** The cashier is about to say whose the goods are. */
    isAsking: () => question !== undefined,

    /** Settles when a receipt can take the product, and tells which. */
    async wait(findName: Waiting['findName'], findOwner: () => Promise<unknown>): Promise<Fate> {
      const silence = setTimeout(() => {
        const at = performance.now();
        // One message answers all that are scanned one after the other.
        if (question || (hint && at - hint.at < ONE_HINT)) return;
        void hint?.close();
        const content = salePageTxt('code.next-receipt');
        hint = { ...showAlert({ type: 'success', duration: WAIT_HINT, content }), at };
      }, LONGEST_SILENCE);
      const fate = await new Promise<Fate>((settle) => {
        const one: Waiting = { findName, settle };
        waiting.add(one);
        const lookForOwner = async () => (await findOwner()) && end(one, 'card');
        runInBackground(lookForOwner(), 'Не ясно, карта ли это');
      });
      clearTimeout(silence);
      return fate;
    },
  };
}
