// What each key gives in both layouts, place by place; keys that give the same in both are left out.
const RUSSIAN = 'ёйцукенгшщзхъфывапролджэячсмитьбю.Ё"№;:?ЙЦУКЕНГШЩЗХЪФЫВАПРОЛДЖЭЯЧСМИТЬБЮ,/';
const LATIN = '`qwertyuiop[]asdfghjkl;\'zxcvbnm,./~@#$^&QWERTYUIOP{}ASDFGHJKL:"ZXCVBNM<>?|';

const toLatin = new Map(Array.from(RUSSIAN, (character, index) => [character, LATIN.charAt(index)]));
const toRussian = new Map(Array.from(LATIN, (character, index) => [character, RUSSIAN.charAt(index)]));

function retype(value: string, keys: ReadonlyMap<string, string>): string {
  return Array.from(value, (character) => keys.get(character) ?? character).join('');
}

/** A text typed in the Russian layout as the same keys give it in the Latin one. */
export function cyrillicToLatin(value: string): string {
  return /[а-яё]/i.test(value) ? retype(value, toLatin) : value;
}

/** A text typed in the Latin layout as the same keys give it in the Russian one. */
export function latinToCyrillic(value: string): string {
  return /[a-z[\]';,.]/i.test(value) ? retype(value, toRussian) : value;
}
