import type { MaskitoOptions, MaskitoPostprocessor } from '@maskito/core';

/** No further digit fits: "192", "26" and "0" are complete, "25" is when more than a 5 follows. */
function isComplete(group: string, next: string): boolean {
  if (group.length === 3 || group === '0') return true;
  return group.length === 2 && (Number(group) > 25 || (group === '25' && Number(next) > 5));
}

/** Puts the dots in behind complete numbers; the caret stays behind the character just typed. */
const insertIpDots: MaskitoPostprocessor = ({ value, selection }, initial) => {
  const isDeletion = value.length < initial.value.length;
  let built = '';
  let [start, end] = selection;
  Array.from(value).forEach((character, i) => {
    if (character === '.') {
      if (built.split('.').length < 4) built += character;
      return;
    }
    const group = built.slice(built.lastIndexOf('.') + 1);
    if (built && isComplete(group, character)) {
      built += '.';
      // After a deletion the caret stays before the dot, or Backspace would never get past it.
      const shifts = (position: number) => i < position || (i === position && !isDeletion);
      if (shifts(selection[0])) start++;
      if (shifts(selection[1])) end++;
    }
    built += character;
  });
  return { value: built, selection: [start, end] };
};

/** An IPv4 address: up to four numbers from 0 to 255 with dots between them. */
export const ipMask: MaskitoOptions = {
  mask: /^((25[0-5]|(2[0-4]|1\d|[1-9]|)\d)\.?(\b){0,1}){0,4}$/,
  postprocessors: [insertIpDots],
};

/** A TCP port: up to five digits, the first no zero. */
export const portMask: MaskitoOptions = { mask: [/[1-9]/, /\d/, /\d/, /\d/, /\d/] };
