/*
 * Keeps documents in memory under path and sync id, and books what a new one changes in the shop.
 * `keep` either raises the counter of a known document or stores it and hands it to `#book`, which
 * moves stock, debts, points, gift card balances and orders, and tells the marking system which
 * codes were sold or returned.
 */
import type { MarkedCodes } from '../marking/marked-codes.ts';
import { idOf, type Shop } from './shop.ts';

// biome-ignore lint/suspicious/noExplicitAny: documents are kept as they come
type Body = any;

export type KeptDocument = {
  path: string;
  syncId: string;
  body: Body;
  /** How often it arrived; it counts once. */
  arrivals: number;
};

/** Every document once by the id that the register gave it. */
export class Documents {
  readonly #kept = new Map<string, KeptDocument>();
  readonly #shop: Shop;
  readonly #markedCodes: MarkedCodes | undefined;

  /** The marking system hears from the service what was sold. */
  constructor(shop: Shop, markedCodes?: MarkedCodes) {
    this.#shop = shop;
    this.#markedCodes = markedCodes;
  }

  all(path?: string): KeptDocument[] {
    const kept = [...this.#kept.values()];
    return path ? kept.filter((document) => document.path === path) : kept;
  }

  keep(path: string, body: Body) {
    const syncId: string = body.syncId ?? body.meta?.id ?? body.id;
    // The path is part of the key, so one sync id under two paths makes two documents.
    const key = `${path} ${syncId}`;
    const known = this.#kept.get(key);
    // A repeat leaves stock and balances alone and its body is ignored; booking it again would
    // take the goods twice.
    if (known) known.arrivals++;
    else {
      this.#kept.set(key, { path, syncId, body, arrivals: 1 });
      this.#book(path, body);
    }
    return { id: idOf(key), syncId };
  }

  /** What a document changes at the service. */
  #book(path: string, body: Body) {
    const { goods, customers, giftCards, orders } = this.#shop;
    const sign = { 'entity/retaildemand': 1, 'entity/retailsalesreturn': -1 }[path];
    if (path === 'entity/debtrepayment') {
      const id: string = body.agent?.meta?.href?.split('/').at(-1) ?? body.agent?.meta?.id;
      const debt = customers.get(id)?.debt ?? 0;
      // Debts are held in kopecks, so the sum is multiplied by 100: a debt of 32050 less a
      // repayment of 200 leaves 12050. Overpaying stops at zero.
      customers.change(id, { debt: Math.max(0, debt - Math.round(body.sum * 100)) });
    }
    if (!sign) return;
    for (const { id, quantity, marks = [] } of body.positions ?? []) {
      const { stock, partialDisposal, packaging, packs = [] } = goods.get(id) ?? {};
      if (partialDisposal && packs[0]) {
        // The quantity is split evenly over the codes: 4 with two codes takes 2 from each, and a
        // return passes -2.
        for (const code of marks)
          this.#markedCodes?.takeItems(code, (sign * quantity) / marks.length, packs[0].quantity);
      } else if (packaging !== 'on-tap') {
        // A keg stays in circulation while it is poured from.
        this.#markedCodes?.setSold(marks, sign > 0);
      }
      if (stock !== undefined) goods.change(id, { stock: stock - sign * quantity });
    }
    for (const { name, sum } of body.giftCards ?? []) {
      const card = giftCards.get(name);
      if (card) card.currentBalance -= sign * sum;
    }
    if (body.customerOrderId && sign > 0) {
      orders.change(body.customerOrderId, { state: { name: 'Выдан', color: '#6c757d' }, prepaid: 0, isSold: true });
    }
    const customer = customers.get(body.counterpartyId);
    if (!customer) return;
    const { earned = 0, spent = 0 } = body.bonus ?? {};
    const { bonus, debt = 0 } = customer;
    customers.change(customer.id, {
      debt: debt + sign * (body.debt ?? 0),
      bonus: bonus && { ...bonus, balance: bonus.balance + sign * (earned - spent) },
    });
  }
}
