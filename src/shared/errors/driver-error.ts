const EXCHANGE_FAILED = -6;

/** A failure of a device driver, with its result code and description. */
export class DriverError extends Error {
  override name = 'DriverError';
  readonly code: number;
  readonly info: string;

  constructor(code: number, info: string) {
    super(code === EXCHANGE_FAILED ? 'Ошибка обмена данными с весами' : `${code} ${info}`);
    this.code = code;
    this.info = info;
  }
}
