/** The errors of fiscal registers. The single values are compared by identity. */
export interface FiscalErrorCatalogue {
  FRException: new (message?: string) => Error;
  FRDriverException: new (message?: string) => Error;
  /** Reported by a vendor's library or service. */
  NativeLibraryError: new (
    code: number,
    message: string,
  ) => Error & { code: number };
  DeviceNotFound: Error;
  ShiftExceeds24Hours: Error;
  OutOfPaperException: Error;
  ShiftAlreadyClosedException: Error;
  UnregisteredTaxationTypeException: Error;
  TaxationTypesNotReceivedOnConnectException: Error;
  InvalidVatException: Error;
  /** No answer to a receipt, and none to the question what became of it. */
  ReceiptStateUnknownException: Error;
  /** The worker has restarted and knows no register. */
  DriverNotFoundException: Error;
  ProviderNotFoundException: Error;
}

/** Reads each member from the global scope at the moment of use: a device's catalogue may load after its readers. */
export function getLazyGlobalView<Catalogue extends object>(): Catalogue {
  return new Proxy({} as Catalogue, {
    get(_, name) {
      if (name in globalThis) return Reflect.get(globalThis, name);
      throw new ReferenceError(
        `global.${String(name)} не определена. Имя читают раньше, чем подключён код, который его определяет, либо этот код его не экспортирует.`,
      );
    },
  });
}

export const FRErrors = getLazyGlobalView<FiscalErrorCatalogue>();
export const PinpadErrors = getLazyGlobalView<Record<string, unknown>>();
