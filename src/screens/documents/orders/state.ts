/** Texts to be shown as they come. */
export type OrderState = { readonly name: string; readonly color: string };
export type OrderCounterparty = { readonly name: string; readonly email?: string; readonly phone?: string };

export type OrderEntry = {
  readonly id: string;
  readonly name: string;
  readonly moment: string;
  readonly state: OrderState;
  readonly counterparty: OrderCounterparty;
  readonly amount: string;
};

export type OrderPositionView = {
  readonly image?: string;
  readonly name: string;
  readonly code?: string;
  readonly article?: string;
  readonly quantity: string;
  readonly price: string;
  readonly discount?: string;
  readonly amount: string;
};

/** An order in its window. */
export type OrderDetails = OrderEntry & {
  readonly description?: string;
  readonly positions: readonly OrderPositionView[];
  /** Empty without one. */
  readonly prepaid: string;
  readonly toPay: string;
};

export type OrdersState =
  | { readonly status: 'loading' }
  | {
      readonly status: 'ready';
      /** Empty when nothing was found. */
      readonly orders: readonly OrderEntry[];
      /** The text that they were found by. */
      readonly query: string;
      /** Found among those that the register keeps, for the service is away. */
      readonly offline: boolean;
    };
