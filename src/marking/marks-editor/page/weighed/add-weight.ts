import { createEvent, createStore } from 'effector';
import { marksService } from '#shared/domain/marks/service.ts';
import { fromKilograms } from '#shared/domain/weight.ts';

/** The weight that is being entered, as text and in the unit that the product is priced by. */
export const setWeight = createEvent<string>('set weight');
export const setStock = createEvent<string>('set stock');
/** The code of a packed weight tells it: nobody types or weighs. */
export const setDisableInputWeight = createEvent<boolean>('set disable input weight');
export const focusWeightEv = createEvent('focus weight');
export const resetWeight = createEvent('unmount weight');

export const $weight = createStore('')
  .on(setWeight, (_, weight) => weight)
  .reset(resetWeight);
export const $stock = createStore('')
  .on(setStock, (_, stock) => stock)
  .reset(resetWeight);
export const $isWeightDisabled = createStore(false)
  .on(setDisableInputWeight, (_, isDisabled) => isDisabled)
  .reset(resetWeight);

/** Takes the weight from a code that tells it; another one leaves it to the cashier. */
export function lockWeight(code: string, uom: string | undefined) {
  const weight = marksService.getWeight(code);
  if (!weight) return;
  setWeight(fromKilograms(weight, uom)?.toFixed() ?? '');
  setDisableInputWeight(true);
}

/** The code that told the weight is gone. */
export function unlockWeight(code: string) {
  if (!marksService.getWeight(code)) return;
  setDisableInputWeight(false);
  setWeight('');
}
