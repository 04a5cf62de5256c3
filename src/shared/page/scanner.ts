import { runInBackground } from '../logger/logger.ts';
import { hasTextAhead } from './keys-ahead.ts';
import { ScanReader } from './scan-reader.ts';

type Receiver = (code: string) => void;
type GoodsReceiver = {
  readonly isOfGoods: (code: string) => Promise<boolean>;
  /** Whether it is a product's own code in the shop, and no customer's card. */
  readonly isLabel: (code: string) => Promise<boolean>;
  readonly take: Receiver;
};

/** The screens that take codes; the last one that came is on top. */
const receivers: Receiver[] = [];
let goodsReceiver: GoodsReceiver | undefined;
const reader = new ScanReader((code) => receivers.at(-1)?.(code));

/** Whether something was typed that no field has yet: a window that begins with buttons gives the focus to its field. */
export const hasTypedEarly = (): boolean => hasTextAhead() || reader.hasText();

/**
 * Hands over each code that a scanner types, until the answered function is called. No key of a code reaches the field or
 * the button that has the focus. While several receive, the newest does alone: a window over a screen.
 */
export function receiveScans(receiver: Receiver): () => void {
  if (receivers.length === 0) window.addEventListener('keydown', reader.hear, true);
  receivers.push(receiver);
  return () => {
    receivers.splice(receivers.lastIndexOf(receiver), 1);
    if (receivers.length > 0) return;
    reader.release();
    window.removeEventListener('keydown', reader.hear, true);
  };
}

/** Like `receiveScans`, for a page that knows some codes itself: what `take` doesn't want goes to the screen that sells. */
export function receiveOwn(take: (code: string) => Promise<boolean>): () => void {
  const receive = async (code: string) => {
    if (!(await take(code))) goodsReceiver?.take(code);
  };
  return receiveScans((code) => runInBackground(receive(code), 'Отсканированный код не обработан'));
}

/** Like `receiveScans`, for the screen that sells: it has the goods also from below a window that waits for a card. */
export function receiveGoods(receiver: GoodsReceiver): () => void {
  const stop = receiveScans(receiver.take);
  goodsReceiver = receiver;
  return () => {
    if (goodsReceiver === receiver) goodsReceiver = undefined;
    stop();
  };
}

/**
 * Like `receiveScans`, for a window that waits for somebody's card: the next product isn't one. Where the customer `isKnown`,
 * a label that the shop prints itself isn't either.
 */
export function receiveCards(receiver: Receiver, isKnown = false): () => void {
  let isOpen = true;
  const take = async (code: string) => {
    const goods = goodsReceiver;
    if ((await goods?.isOfGoods(code)) || (isKnown && (await goods?.isLabel(code)))) goods?.take(code);
    else if (isOpen) receiver(code);
  };
  const stop = receiveScans((code) => runInBackground(take(code), 'Отсканированный код не обработан'));
  return () => {
    isOpen = false;
    stop();
  };
}
