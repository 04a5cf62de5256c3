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

/** Takes the weight from the code that tells it. */
export function lockWeight(code: string, uom: string | undefined) {
  setWeight(fromKilograms(marksService.getWeight(code) ?? 0, uom)?.toFixed() ?? '');
  setDisableInputWeight(true);
}

export function unlockWeight() {
  setDisableInputWeight(false);
  setWeight('');
}
