/** An error as a plain record that crosses any transport unchanged. */
export interface CustomError {
  errorName: string;
  message: string;
  /** The error's own fields, such as `code`. */
  extra: Record<string, unknown>;
}

export function encodeError(error: Error): CustomError {
  return { errorName: error.name, message: error.message, extra: { ...error } };
}

/** The name, message and fields come back; the class does not. */
export function decodeError({ errorName, message, extra }: CustomError): Error {
  return Object.assign(new Error(message), { name: errorName }, extra);
}

export function isCustomError(value: unknown): value is CustomError {
  return (value as Partial<CustomError> | null | undefined)?.errorName != null;
}
