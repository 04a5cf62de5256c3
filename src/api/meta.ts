/*
 * Turns an entity's id into the reference that the service expects. The id is split into tag, uuid
 * and type name; the name is looked up in the table, and the address is built on the configured
 * base.
 */
import { parseId } from '#shared/domain/entity-id.ts';

/** The service's name for each type of entity. */
export const posApiTypes = {
  Cashier: 'employee',
  Product: 'product',
  Variant: 'variant',
  Service: 'service',
  AccumulationDiscount: 'accumulationdiscount',
  PersonalDiscount: 'personaldiscount',
  SpecialPriceDiscount: 'specialpricediscount',
  Counterparty: 'counterparty',
  Store: 'retailstore',
  Shift: 'retailshift',
  Demand: 'retaildemand',
  SalesReturn: 'retailsalesreturn',
  DrawerCashIn: 'retaildrawercashin',
  DrawerCashOut: 'retaildrawercashout',
  BarcodeInfo: 'barcodeinfo',
  BonusProgram: 'bonusprogram',
  RoundingDiscount: 'roundoffdiscount',
  LoyaltyDiscount: 'loyaltydiscount',
  Prepayment: 'prepayment',
  PrepaymentReturn: 'prepaymentreturn',
  ProductFolder: 'productfolder',
  CloudMark: 'cloudmark',
  AdvancePayment: 'advancepayment',
  DebtRepayment: 'debtrepayment',
  CustomerOrder: 'customerorder',
  Bundle: 'bundle',
  Serial: 'sn',
} as const;

/** How a request to the service names an entity. */
export interface Meta {
  href: string;
  id: string;
  idType: 'native' | 'sync';
  type: string;
}

/** Writes how an entity is named in what goes to the service. */
export class MetaHelper {
  readonly #settings: { readonly posApiUrl: string };

  constructor(settings: { readonly posApiUrl: string }) {
    // The object is kept, not its address: posApiUrl is read anew on each call.
    this.#settings = settings;
  }

  writeMeta(id: string): Meta {
    const { tag, uuid, entityTypeName } = parseId(id);
    // The cast hides this from the compiler: a new type of entity needs its entry in the table
    // first.
    const type = posApiTypes[entityTypeName as keyof typeof posApiTypes];
    // Whatever isn't tagged M counts as a sync id: a Cashier then gets entity/employee/syncid/
    // before its uuid.
    const isNative = tag === 'M';
    return {
      href: `${this.#settings.posApiUrl}/entity/${type}/${isNative ? '' : 'syncid/'}${uuid}`,
      id: uuid,
      idType: isNative ? 'native' : 'sync',
      type,
    };
  }
}
