import type { ServiceCounterparty } from '#api/contract.ts';

/** The buyer as the service will know him once it has heard of all sales: those on their way have `spent` points. */
export function withPointsLeft(
  buyer: ServiceCounterparty,
  spent: Readonly<Record<string, number>>,
): ServiceCounterparty {
  const { id, bonus } = buyer;
  if (!bonus || !spent[id]) return buyer;
  return { ...buyer, bonus: { ...bonus, balance: Math.max(0, bonus.balance - spent[id]) } };
}
