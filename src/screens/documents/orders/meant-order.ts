import type { OrderEntry } from './state.ts';

/** Whether an order has this number, which may be typed without what stands before it: "123" of "A-00123". */
export function hasNumber({ name }: Pick<OrderEntry, 'name'>, typed: string): boolean {
  const isEnd = typed !== '' && name.toLowerCase().endsWith(typed.toLowerCase());
  return isEnd && /(^|\D)0*$/.test(name.slice(0, -typed.length));
}

/** The order that Enter opens, by its place. Digits that are no whole number may stand in a stranger's telephone. */
export function findMeant(orders: readonly Pick<OrderEntry, 'name'>[], typed: string): number | undefined {
  const numbered = orders.filter((order) => hasNumber(order, typed));
  const meant = numbered.length > 0 || /\d/.test(typed) ? numbered : orders;
  return meant.length === 1 ? orders.indexOf(meant[0]!) : undefined;
}
