/** The kind of card of a card payment in Uzbekistan, by name and by number. */
export const CardType = { corporate: 1, personal: 2, 1: 'corporate', 2: 'personal' } as const;
export type CardType = 1 | 2;
