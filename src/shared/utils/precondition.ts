/**
 * Throws when the condition is false, and otherwise narrows its type for the code that follows.
 */
export const Precondition: { require(expression: boolean, message?: string): asserts expression } = {
  require(expression, message = '') {
    if (!expression) throw new Error(`RequireException: ${message}`);
  },
};
