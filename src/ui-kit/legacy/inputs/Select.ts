/*
 * A native select in the frame of the older inputs, with its own arrow drawn as a background
 * image, and an option in the same font size. `appearance: 'none'` removes the browser's arrow.
 */
import { styled, tokens } from '../styles/index.ts';
import { inputStyle } from './Input.ts';

/**
 * Inside the data URL `#` has to be written `%23`, since a bare one would start a fragment.
 */
const CHEVRON =
  "url(\"data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='24' height='24'%3E%3Cpath d='m6 9 6 6 6-6' fill='none' stroke='%234e5b6b' stroke-width='2' stroke-linecap='round' stroke-linejoin='round'/%3E%3C/svg%3E\")";

const Field = styled('select', inputStyle);

/**
 * The arrow is 20px wide and stands 10px from the right edge; a right padding of 40 leaves 10px
 * between it and the text.
 */
export const Select = styled(Field, {
  pr: 40,
  appearance: 'none',
  background: `${CHEVRON} right 10px center / 20px no-repeat ${tokens.input.backgroundDefault}`,
  fontSize: 20,
  textOverflow: 'ellipsis',
  cursor: tokens.cursor.select,
  '&:disabled': { backgroundColor: tokens.input.backgroundDisabled },
});

export const Option = styled('option', { fontSize: 20 });
