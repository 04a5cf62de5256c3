import { PayType } from '#shared/domain/receipt-rules.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';

/** The applications that a customer can pay with in Uzbekistan, by the names that a payment carries. */
export const PaymentTypes = { Payme: 'Payme', Uzum: 'Uzum', ClickPASS: 'ClickPASS', Anor: 'Anor' } as const;
export type PaymentTypes = (typeof PaymentTypes)[keyof typeof PaymentTypes];

const NAMES: Readonly<Record<string, string>> = {
  Payme: 'Payme',
  Uzum: 'Uzum',
  ClickPASS: 'Click Pass',
  Anor: 'AnorCheck',
};

/** The application's name as the customer knows it. */
export const paymentTypesName = (payType?: string): string | undefined => (payType ? NAMES[payType] : '');

/** The code that an application shows, however it was typed: in groups, or with the keyboard in Russian. */
export const toPayCode = (typed: string) => cyrillicToLatin(typed.replace(/\s/g, ''));

/** What keeps an application from paying: it can only pay a receipt whole, also what was paid in advance. */
export const appObstacle = ({ prepaidSum }: { prepaidSum?: number }, hasGiftCard: boolean) =>
  hasGiftCard ? 'with-card' : prepaidSum ? 'prepaid' : undefined;

/** The numbers that the fiscal module has for the applications; it knows none for the others. */
export const PAY_TYPES: Readonly<Partial<Record<string, PayType>>> = {
  Payme: PayType.PAYME,
  Uzum: PayType.UZUM,
  ClickPASS: PayType.CLICK,
};

/** The name of the application behind such a number, as the customer knows it. */
export const nameOfPayType = (payType?: PayType): string | undefined =>
  payType === undefined
    ? undefined
    : paymentTypesName(Object.keys(PAY_TYPES).find((name) => PAY_TYPES[name] === payType));
