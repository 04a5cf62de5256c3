export { Radio } from './Radio.tsx';
export { RadioButton } from './RadioButton.tsx';
export { RadioItem, RadioList } from './RadioList.tsx';
export { RadioSelector } from './RadioSelector.tsx';
