import type { Decimal } from '#shared/domain/decimal.ts';

/**
 * What a receipt operation refuses. The sales core tells them apart by class and has a text for each; the messages here
 * are for the log. Names are texts, for minifying renames classes.
 */
export abstract class ReceiptException extends Error {}

const exception = (name: string, message: string) =>
  class extends ReceiptException {
    override name = name;

    constructor() {
      super(message);
    }
  };

export const FrTaxSystemMismatchException = exception(
  'FrTaxSystemMismatchException',
  'ККТ не зарегистрирована для системы налогообложения товара',
);
export const FrTaxSystemForOrderMismatchException = exception(
  'FrTaxSystemForOrderMismatchException',
  'ККТ не зарегистрирована для системы налогообложения позиции заказа',
);
export const InvalidPositionsCountForSerialItem = exception(
  'InvalidPositionsCountForSerialItem',
  'Слишком много единиц товара с серийными номерами',
);
export const NoMoreStockException = exception('NoMoreStockException', 'Недостаточно товара на складе');
export const InvalidDemandPositionQuantity = exception(
  'InvalidDemandPositionQuantity',
  'Слишком большое количество товара в чеке',
);
export const InvalidPositionsCount = exception('InvalidPositionsCount', 'В чеке слишком много позиций');

export const IncorrectMarkTypeFormat = exception(
  'IncorrectMarkTypeFormat',
  'Код маркировки не подходит к группе товара',
);
export const MarkAlreadyInReceiptException = exception('MarkAlreadyInReceiptException', 'Код маркировки уже в чеке');
export const MaxMarksQuantityException = exception(
  'MaxMarksQuantityException',
  'Слишком много кодов маркировки для ККТ в автономном режиме',
);
export const MarkExistsInDeferredReceiptException = exception(
  'MarkExistsInDeferredReceiptException',
  'Код маркировки в отложенном чеке',
);
export const MRCLessThanEMC = exception(
  'MRCLessThanEMC',
  'Максимальная розничная цена меньше единой минимальной розничной цены',
);

/** Answered, not thrown: the receipt is stored without its discount, and the cashier must hear of it. */
export const DiscountExceedsSubAmount = exception(
  'DiscountExceedsSubAmount',
  'Скидка больше суммы чека и поэтому снята',
);
export type DiscountExceedsSubAmount = InstanceType<typeof DiscountExceedsSubAmount>;
/** The sum would do, but some of the goods bear no discount. */
export class DiscountExceedsGoods extends DiscountExceedsSubAmount {
  override name = 'DiscountExceedsGoods';
}

/** The payment doesn't match the rows. Nothing has been printed, and nothing may be. */
export const PaymentDiffersFromRowsException = exception(
  'PaymentDiffersFromRowsException',
  'Сумма оплаты не равна сумме позиций чека',
);

export const InvalidINN = exception('InvalidINN', 'Неверный ИНН покупателя');
export const InvalidIIN = exception('InvalidIIN', 'Неверный ИИН покупателя');
export const LoyaltyDiscountRecalcException = exception(
  'LoyaltyDiscountRecalcException',
  'Сервис не смог рассчитать скидки по программе лояльности',
);
/** The service can't be reached. */
export const NetworkException = exception('NetworkException', 'Нет связи с сервисом');

/** The price of a pack of tobacco differs from the one that its code carries. */
export class PriceDifferentFromMRC extends ReceiptException {
  override name = 'PriceDifferentFromMRC';
  /** In currency units. */
  readonly mrc: Decimal;

  constructor(mrc: Decimal) {
    super(`Цена отличается от максимальной розничной цены ${mrc.toFixed()}`);
    this.mrc = mrc;
  }
}

export class UnexpectedReceiptTypeToChange extends ReceiptException {
  override name = 'UnexpectedReceiptTypeToChange';
  readonly kind: string;

  constructor(kind: string) {
    super(`Чек вида ${kind} так не меняется`);
    this.kind = kind;
  }
}

/** All that went wrong while an order was loaded. */
export class UmbrellaException extends ReceiptException {
  override name = 'UmbrellaException';
  readonly exceptions: ReadonlySet<unknown>;

  constructor(exceptions: ReadonlySet<unknown>) {
    super([...exceptions].map(String).join('; '));
    this.exceptions = exceptions;
  }
}
