import { combine, createEvent, createStore, sample } from 'effector';
import type { ElectronicCheck } from '#receipt/receipts.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { PHONE_ERROR, validateEmail, validatePhone } from '#shared/utils/validators.ts';
import { paymentTxt } from '../texts.ts';

const TABS = ['NOT_SEND', 'PHONE', 'EMAIL'] as const;
export type EchequeTab = (typeof TABS)[number];
export type EchequeTarget = ElectronicCheck;

type Contact = { readonly email?: string; readonly phone?: string };
type ContactTab = Exclude<EchequeTab, 'NOT_SEND'>;
type Contacts = Readonly<Record<ContactTab, string>>;

/** The contact as it is sent: shops write a phone with blanks, brackets and dashes. */
const PLAIN: Readonly<Record<ContactTab, (contact: string) => string>> = {
  PHONE: (phone) => phone.replace(/[\s()\p{Pd}]/gu, ''),
  EMAIL: (email) => email.trim(),
};
const VALIDATORS = {
  PHONE: (text: string) => validatePhone(text, PHONE_ERROR(Settings.get.rules)),
  EMAIL: (text: string) => validateEmail(text),
};
const NO_CONTACTS: Contacts = { PHONE: '', EMAIL: '' };

/** The buyer, or nobody. */
export const setCounterParty = createEvent<Contact | undefined>();
export const setTab = createEvent<EchequeTab>();
export const setPrint = createEvent<boolean>();
export const targetInputChanged = createEvent<{ readonly target: { readonly value: string } }>();
/** From now on the error of the contact is shown. */
export const showError = createEvent();
/** A payment waits for the contact: the error is shown, and the cashier is led to the field. */
export const contactMissing = createEvent();
/** Goes to the next tab. */
export const flipDiscountType = createEvent();
export const reset = createEvent();

export const $tab = createStore<EchequeTab>('NOT_SEND')
  .on(setTab, (_, tab) => tab)
  .on(flipDiscountType, (tab) => TABS[(TABS.indexOf(tab) + 1) % TABS.length]!)
  .reset(reset);

const typed = sample({
  clock: targetInputChanged,
  source: $tab,
  filter: (tab) => tab !== 'NOT_SEND',
  fn: (tab, { target }) => ({ [tab]: target.value }) as Partial<Contacts>,
});

/** What the cashier has typed on each tab stands over what is known of the buyer. */
const $typed = createStore<Partial<Contacts>>({})
  .on(typed, (contacts, change) => ({ ...contacts, ...change }))
  .reset(reset);
const $known = createStore(NO_CONTACTS)
  .on(setCounterParty, (_, buyer) => ({ PHONE: buyer?.phone ?? '', EMAIL: buyer?.email ?? '' }))
  .reset(reset);

export const $target = combine($tab, $typed, $known, (tab, own, known) =>
  tab === 'NOT_SEND' ? '' : (own[tab] ?? known[tab]),
);
/** The contact as it stands in its field, right or not. */
export const $asked = combine($tab, $target, (type, value): EchequeTarget | null =>
  type === 'NOT_SEND' ? null : { type, value },
);
export const $targetTitle = $tab.map((tab) =>
  tab === 'NOT_SEND' ? '' : paymentTxt(tab === 'PHONE' ? 'electronic-cheque.phone' : 'electronic-cheque.email'),
);

const $isPrintWanted = createStore(true)
  .on(setPrint, (_, print) => print)
  .reset(reset);
/** Without an electronic receipt there is always one on paper. */
export const $print = combine($tab, $isPrintWanted, (tab, isWanted) => tab === 'NOT_SEND' || isWanted);

const $contact = combine($tab, $target, (tab, target) => (tab === 'NOT_SEND' ? '' : PLAIN[tab](target)));
export const $error = combine($tab, $contact, (tab, contact) => (tab === 'NOT_SEND' ? null : VALIDATORS[tab](contact)));
export const $noEchequeError = $error.map((error) => error === null);
export const $errorVisible = createStore(false)
  .on([showError, contactMissing], () => true)
  .reset(setTab, flipDiscountType, reset);

/** The contact as the electronic receipt gets it; nothing while it isn't right. */
export function toTarget({ type, value }: EchequeTarget): EchequeTarget | undefined {
  const plain = PLAIN[type](value);
  return VALIDATORS[type](plain) === null ? { type, value: plain } : undefined;
}
export const $echequeTarget = $asked.map((asked) => (asked && toTarget(asked)) ?? null);
