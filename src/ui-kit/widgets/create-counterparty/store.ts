/*
 * Keeps the form of a new customer and decides what happens on its way to the service. A
 * submission trims the texts, looks for missing and unreadable ones, gives the customer an id and
 * calls the creation function passed in. If that is rejected with the code that asks for a
 * confirmation, an SMS is sent and the step becomes CONFIRM; a verified code then repeats the
 * creation with the same id and the status CHECKED. Any other rejection leads to the ERROR step.
 * Success changes no step here.
 */
import { wordsOf } from '#shared/errors/for-cashier.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { backendDateFormat, parseTypedDay } from '#shared/utils/dates.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { joinWithComma } from '#shared/utils/texts.ts';
import type { SMSConfirmationStore } from '../sms-confirmation/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

type Fio = { lastName: string; firstName: string; middleName: string };

export type CounterpartyFields = {
  fio: Fio;
  /** "MALE", "FEMALE" or empty. */
  sex: string;
  /** As typed: day.month.year. */
  birthDate: string;
  phone: string;
  email: string;
  discountCardNumber: string;
  description: string;
};
type TextField = Exclude<keyof CounterpartyFields, 'fio'>;
/**
 * The comment can be neither required nor marked.
 */
export type RequiredField = Exclude<keyof CounterpartyFields, 'description'>;
/**
 * A mark is the presence of its key. It is removed by deleting the key, since getTextError goes by
 * the keys alone.
 */
type Marks = Partial<Record<RequiredField, true>>;

/** Called with the customer's id, full name, phone, e-mail, card, comment, birth date, sex, last, first and middle name, status, and an empty text. */
export type CreateCounterparty = (
  ...args: [string, string, string, string, string, string, string, string, string, string, string, string, string]
) => Promise<unknown>;

type State = {
  formData: CounterpartyFields;
  errors: Marks;
  /**
   * Set from outside after each change of the form; a submission goes no further while it is
   * false.
   */
  isValidForm: boolean;
  isCreating: boolean;
  /**
   * Shown above the form, unlike errorMessageLoyalty, which belongs to the ERROR step.
   */
  errorMessage: string;
  step: 'REGISTRATION' | 'CONFIRM' | 'ERROR';
  /**
   * Empty until a submission first passes the checks, then kept for each later attempt.
   */
  counterpartyId: string;
  /** Whether the customer's code was confirmed. */
  statusCheck: 'UNCHECKED' | 'CHECKED';
  errorMessageLoyalty: string;
};

const START: State = {
  formData: {
    fio: { lastName: '', firstName: '', middleName: '' },
    sex: '',
    birthDate: '',
    phone: '',
    email: '',
    discountCardNumber: '',
    description: '',
  },
  errors: {},
  isValidForm: false,
  isCreating: false,
  errorMessage: '',
  step: 'REGISTRATION',
  counterpartyId: '',
  statusCheck: 'UNCHECKED',
  errorMessageLoyalty: '',
};

/** The service wants the customer to confirm his registration by a code. */
const CODE_WANTED = 28_001;
const NOT_CREATED = 'Покупатель не создан';

const LABELS = {
  fio: 'create-counterparty.customer-name',
  phone: 'create-counterparty.phone-field-label',
  discountCardNumber: 'create-counterparty.discount-card-number-label',
  sex: 'create-counterparty.sex-field-label',
  birthDate: 'create-counterparty.birth-date-field-label',
  email: 'create-counterparty.email-field-label',
} as const;

/** Names the fields that are marked. */
export function getTextError(errors: Marks): string {
  // The names follow the order in which the marks were set, which is that of the required fields:
  // with name, phone and e-mail required and only the e-mail typed, the message names the name and
  // the phone.
  const marked = Object.keys(errors) as RequiredField[];
  if (marked.length === 0) return '';
  const labels = Object.fromEntries(marked.map((field) => [field, uikitTxt(LABELS[field])]));
  return uikitTxt('create-counterparty.required-fields-message', {
    fields: joinWithComma(marked, labels as Record<RequiredField, string>),
  });
}

/**
 * Trims only the ends: without a first name, "Ким" and "Ли" are joined with two spaces between
 * them.
 */
export const concatName = ({ lastName, firstName, middleName }: Fio) =>
  [lastName, firstName, middleName].join(' ').trim();

type CreationError = { coreMessages?(): readonly string[]; coreCodes?(): readonly number[] };

/**
 * An error with coreMessages is told by the first of them, and by an empty text if there are none;
 * wordsOf is asked only about errors without that method.
 */
export function getCreationErrorMessage(error: unknown): string {
  const told = (error as CreationError | undefined)?.coreMessages?.();
  return (told ? told[0] : wordsOf(error)) ?? '';
}

/**
 * Only for texts that aren't empty: validateOnSubmit skips the others, so an optional field may
 * stay blank.
 */
const RULES: Partial<Record<RequiredField, (text: string) => boolean>> = {
  birthDate(text) {
    const day = parseTypedDay(text);
    return day !== undefined && day.getTime() <= Date.now();
  },
  email: (text) => text.split('@').length === 2 && /.@.{2,}\..{2,}/.test(text),
  // Counts digits only: "12345" passes, "1-2-3-4" has four and fails.
  phone: (text) => text.replace(/\D/g, '').length >= 5,
};

/** A new customer on his way from the form to the service, by way of a code where the service wants one. */
export class CreateCounterpartyStore extends DialogStore<State> {
  readonly #sms: Pick<SMSConfirmationStore, 'onSend' | 'verifyCode'>;

  constructor(sms: Pick<SMSConfirmationStore, 'onSend' | 'verifyCode'>) {
    super(START);
    this.#sms = sms;
  }

  /**
   * Any part of the name is enough, so a change in one part clears the mark of the whole name.
   */
  setName(part: keyof Fio, value: string) {
    this.updateState((state) => {
      state.formData.fio[part] = value;
      delete state.errors.fio;
    });
  }

  setFormData(field: TextField, value: string) {
    this.updateState((state) => {
      state.formData[field] = value;
      if (field !== 'description') delete state.errors[field];
    });
  }

  setIsValidForm = (isValidForm: boolean) => this.#change({ isValidForm });
  setIsCreating = (isCreating: boolean) => this.#change({ isCreating });
  setErrorMessage = (errorMessage: string) => this.#change({ errorMessage });
  changeStatusCheck = (statusCheck: State['statusCheck']) => this.#change({ statusCheck });

  /** Whoever goes back to the form may change the phone that was confirmed. */
  changeStep = (step: State['step']) =>
    this.#change(step === 'REGISTRATION' ? { step, statusCheck: 'UNCHECKED' } : { step });

  /** Something tells this customer from the others. */
  validateForm(): boolean {
    // Spaces count as filled here, as nothing is trimmed while the cashier types;
    // checkRequiredFieldFilled looks again after the trimming. Birth date, sex and comment alone
    // don't make a customer.
    const { fio, email, phone, discountCardNumber } = this.state.formData;
    return [...Object.values(fio), email, phone, discountCardNumber].some(Boolean);
  }

  /**
   * Adds a mark but never clears one; validateRequiredFields empties the marks first.
   */
  validateRequiredField(field: RequiredField, requiredFields: readonly RequiredField[]): boolean {
    const { fio, ...texts } = this.state.formData;
    const isEmpty = field === 'fio' ? !Object.values(fio).some(Boolean) : texts[field].trim() === '';
    const isMissing = requiredFields.includes(field) && isEmpty;
    if (isMissing) {
      this.updateState(({ errors }) => {
        errors[field] = true;
      });
    }
    return !isMissing;
  }

  /** True when none is missing. */
  validateRequiredFields(requiredFields: readonly RequiredField[]): boolean {
    this.#change({ errors: {} });
    // Uses filter because it visits each field, so all the missing ones get marked; every() would
    // stop at the first.
    return requiredFields.filter((field) => !this.validateRequiredField(field, requiredFields)).length === 0;
  }

  /** True when all that was typed can be read. */
  validateOnSubmit(): boolean {
    const { fio: _, ...texts } = this.state.formData;
    const wrong = (['birthDate', 'email', 'phone'] as const).filter(
      (name) => texts[name] && !RULES[name]!(texts[name]),
    );
    // Replaces all the marks, which loses nothing in a submission: it gets here only when no
    // required field is missing.
    this.#change({ errors: Object.fromEntries(wrong.map((name) => [name, true])) });
    return wrong.length === 0;
  }

  /**
   * Catches a form that held nothing but spaces, and turns isValidForm off for it.
   */
  checkRequiredFieldFilled(): boolean {
    const { fio, email, phone, discountCardNumber } = this.state.formData;
    const isFilled = [...Object.values(fio), phone, discountCardNumber, email].some((text) => text.trim());
    if (!isFilled) this.setIsValidForm(false);
    return isFilled;
  }

  trimFields() {
    this.updateState(({ formData }) => {
      for (const part of ['lastName', 'firstName', 'middleName'] as const)
        formData.fio[part] = formData.fio[part].trim();
      formData.discountCardNumber = formData.discountCardNumber.trim();
      formData.email = formData.email.trim();
      // Keeps digits and pluses: "+7 (916) 123-45-67" becomes "+79161234567".
      formData.phone = formData.phone.replace(/[^+\d]/g, '');
    });
  }

  /** The birth date as the service writes it; empty when it isn't one. */
  parseDate(text: string): string {
    const day = parseTypedDay(text);
    return day ? backendDateFormat(day) : '';
  }

  /** What the service needs to send this customer a code. */
  getCompletedFields() {
    const { formData, counterpartyId } = this.state;
    const { fio, sex, birthDate, phone, email, discountCardNumber } = formData;
    const fields = {
      sex,
      birthDate: this.parseDate(birthDate),
      phone,
      email,
      discountCardNumber,
      legalMiddleName: fio.middleName,
      legalFirstName: fio.firstName,
      legalLastName: fio.lastName,
    };
    // Empty texts are left out: a customer with only a phone gives just the id and the phone.
    return { counterpartyId, ...Object.fromEntries(Object.entries(fields).filter(([, text]) => text)) };
  }

  /** What the screen's main button does in each step. */
  async handleCreateCounterparty(createCounterparty: CreateCounterparty, requiredFields: readonly RequiredField[]) {
    // Read once, so that a submission which moves the step on can't also start a verification in
    // the same call. In the ERROR step nothing happens here.
    const { step } = this.state;
    if (step === 'REGISTRATION') void this.createCounterpartyValidation(createCounterparty, requiredFields);
    if (step !== 'CONFIRM' || !(await this.#sms.verifyCode())) return;
    // Must come before the creation, which reads the status from the state.
    this.changeStatusCheck('CHECKED');
    void this.createCounterparty(createCounterparty);
  }

  async createCounterpartyValidation(
    createCounterparty: CreateCounterparty,
    requiredFields: readonly RequiredField[],
  ): Promise<void> {
    // Comes first, so that the checks see the texts as they will be sent and a field of spaces
    // counts as missing.
    this.trimFields();
    if (!this.validateRequiredFields(requiredFields)) {
      this.setErrorMessage(getTextError(this.state.errors));
      return;
    }
    this.setErrorMessage('');
    if (!this.state.isValidForm || !this.validateOnSubmit() || !this.checkRequiredFieldFilled()) return;
    // A repeat is the same customer.
    if (!this.state.counterpartyId) this.#change({ counterpartyId: appRandomUUID() });
    await this.createCounterparty(createCounterparty);
  }

  async createCounterparty(createCounterparty: CreateCounterparty): Promise<void> {
    const { formData, counterpartyId, statusCheck } = this.state;
    const { fio, phone, email, discountCardNumber, description, birthDate, sex } = formData;
    this.setIsCreating(true);
    try {
      await createCounterparty(
        counterpartyId,
        concatName(fio),
        phone.replace(/\s/g, ''),
        email,
        discountCardNumber,
        description,
        this.parseDate(birthDate),
        sex,
        fio.lastName,
        fio.firstName,
        fio.middleName,
        statusCheck,
        '',
      );
    } catch (error) {
      // Awaited, so isCreating stays true until the SMS request is over as well.
      await this.#explain(error);
    } finally {
      this.setIsCreating(false);
    }
  }

  async #explain(error: unknown) {
    // Only the first code decides. CONFIRM follows once the sending has resolved.
    if ((error as CreationError | undefined)?.coreCodes?.()[0] === CODE_WANTED) {
      await this.#sms.onSend(this.getCompletedFields());
      this.changeStep('CONFIRM');
    } else this.#change({ step: 'ERROR', errorMessageLoyalty: getCreationErrorMessage(error) || NOT_CREATED });
  }

  /**
   * Merges at the top level only: a nested object such as formData would be replaced whole, so
   * single fields are changed through updateState.
   */
  #change(change: Partial<State>): void {
    this.setState((state) => ({ ...state, ...change }));
  }
}
