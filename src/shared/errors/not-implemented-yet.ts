/**
 * An error told from others by its name.
 */
export class NotImplementedYet extends Error {
  override name = 'NotImplementedYet';
}
