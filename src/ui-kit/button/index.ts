export {
  Button,
  type ButtonProps,
  type ButtonSize,
  type ButtonView,
  type OutlinedButtonView,
  type TransparentButtonView,
} from './Button.tsx';
export { WorkButton } from './WorkButton.tsx';
