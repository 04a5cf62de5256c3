/** The module answered, but not with a success. */
export class HttpCodeIsNotSuccess extends Error {
  override name = 'HttpCodeIsNotSuccess';
  /** The HTTP status. */
  readonly code: number;
  /** The module's own error code; 0 when it gave none. */
  readonly errorCode: number;
  /** The answer's body. */
  readonly response: string;

  constructor(code: number, errorCode: number, response: string) {
    super(`${code} ${response}`);
    this.code = code;
    this.errorCode = errorCode;
    this.response = response;
  }
}

/** Any other failure: no answer, or one that can't be read. */
export class Unknown extends Error {
  override name = 'Unknown';

  constructor(cause: unknown) {
    super(String(cause), { cause });
  }
}

/** Every way in which the local module fails; told apart with `instanceof`. */
export const PiotOfflineValidationThrowable = { HttpCodeIsNotSuccess, Unknown };
export type PiotOfflineValidationThrowable = HttpCodeIsNotSuccess | Unknown;
