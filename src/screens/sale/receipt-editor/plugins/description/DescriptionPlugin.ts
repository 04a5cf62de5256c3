/*
 * Adds the product's summary to the editor and takes no part in the position: its state stays
 * empty, it contributes nothing and reports no issues.
 */
import type { ReceiptEditorPlugin } from '../../session/plugin.ts';
import { DescriptionView } from './DescriptionView.tsx';

export const DESCRIPTION_SLOT_ID = 'description.main';
export const DESCRIPTION_SLOT_ORDER = 0;

/** What product it is. */
export class DescriptionPlugin implements ReceiptEditorPlugin<object, never> {
  readonly id = 'description';
  /**
   * It matches every product, so with true here isReceiptEditorAcceptable would accept them all.
   */
  readonly makesSessionAcceptable = false;

  matches = () => true;
  createInitialState = () => ({});
  reduce = (state: object) => state;
  slots = () => [{ id: DESCRIPTION_SLOT_ID, order: DESCRIPTION_SLOT_ORDER, View: DescriptionView }];
  needsInput = () => false;
  contribute = () => ({});
  validate = () => [];
}
