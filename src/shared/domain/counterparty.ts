import { INNValidator } from './country.ts';

/** A buyer as the service knows him; a record carries more fields than these. */
export interface CounterpartyRecord {
  readonly id: string;
  readonly name: string;
  readonly phone?: string | null;
  readonly email?: string | null;
  /** The tax number. */
  readonly inn?: string | null;
  /** Present when he takes part in a bonus programme. */
  readonly bonus?: object | null;
  readonly discountCardNumber?: string | null;
}

abstract class BaseCounterparty {
  protected readonly cp: CounterpartyRecord;

  constructor(cp: CounterpartyRecord) {
    this.cp = cp;
  }

  get id() {
    return this.cp.id;
  }
  get name() {
    return this.cp.name;
  }
  get phone() {
    return this.cp.phone;
  }
  get email() {
    return this.cp.email;
  }
  get inn() {
    return this.cp.inn;
  }
  get imprint() {
    const { id, name, inn } = this.cp;
    return { id, name, inn };
  }

  isValidINN(country: string): boolean {
    return this.inn == null || INNValidator.isValid(country, this.inn);
  }
}

/** A buyer whom the service knows and can tell more about. */
export class OnlineCounterparty extends BaseCounterparty {
  readonly kind = 'online';
  readonly rawData: unknown;

  constructor(cp: CounterpartyRecord, rawData: unknown) {
    super(cp);
    this.rawData = rawData;
  }

  get counterparty() {
    return this.cp;
  }
  get hasBonus() {
    return this.cp.bonus != null;
  }
  get discountCardNumber() {
    return this.cp.discountCardNumber;
  }
}

/** A buyer out of the workstation's own copy. */
export class LocalCounterparty extends BaseCounterparty {
  readonly kind = 'local';

  get counterparty() {
    return this.cp;
  }
  get discountCardNumber() {
    return this.cp.discountCardNumber;
  }
}

/** A buyer of whom only the name is left: he has no discounts. */
export class DetachedCounterparty extends BaseCounterparty {
  readonly kind = 'detached';

  get counterparty(): undefined {
    return undefined;
  }
}

export type DemandCounterparty = OnlineCounterparty | LocalCounterparty | DetachedCounterparty;
