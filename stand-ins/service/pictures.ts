/** What a product looks like, drawn in a box of 64 × 64. `C` stands for the product's own colour. */
const DRAWINGS = {
  carton: '<path d="M20 22l6-10h12l6 10v32H20z" fill="#fff" stroke="C"/><path d="M20 22h24v14H20z" fill="C"/>',
  cup: '<path d="M16 22h32l-4 32H20z" fill="#fff" stroke="C"/><rect x="13" y="16" width="38" height="7" rx="3" fill="C"/>',
  cheese:
    '<path d="M10 40L46 16l8 12v22H10z" fill="C"/><circle cx="24" cy="43" r="4" fill="#fff"/><circle cx="40" cy="38" r="5" fill="#fff"/>',
  bread:
    '<path d="M10 32c0-12 44-12 44 0 0 4-3 6-5 6v12H15V38c-2 0-5-2-5-6z" fill="C"/><path d="M24 26l4 8m6-8l4 8" stroke="#fff"/>',
  apple:
    '<path d="M32 22c-20-8-24 30-6 34 4 1 8 1 12 0 18-4 14-42-6-34z" fill="C"/><path d="M32 22c0-6 3-10 8-11" stroke="#5b7a3a" fill="none"/>',
  sausage:
    '<rect x="8" y="24" width="48" height="16" rx="8" fill="C"/><path d="M18 24v16m10-16v16m10-16v16" stroke="#fff"/>',
  pack: '<path d="M18 12h28v42H18z" fill="C"/><rect x="23" y="24" width="18" height="14" fill="#fff"/><path d="M18 17h28" stroke="#fff"/>',
  bottle:
    '<path d="M28 8h8v10c6 4 8 8 8 14v22H20V32c0-6 2-10 8-14z" fill="C"/><rect x="20" y="34" width="24" height="11" fill="#fff"/>',
  can: '<rect x="17" y="16" width="30" height="36" rx="4" fill="C"/><rect x="17" y="26" width="30" height="16" fill="#fff"/>',
  tea: '<path d="M12 24h32v14c0 9-5 14-16 14S12 47 12 38z" fill="C"/><path d="M44 28c10-2 10 12 0 12M22 18c0-4 4-4 4-8m6 8c0-4 4-4 4-8" fill="none" stroke="C"/>',
  sweet:
    '<path d="M6 22l12 10L6 42zm52 0L46 32l12 10z" fill="C"/><circle cx="32" cy="32" r="15" fill="C"/><path d="M24 38l16-12" stroke="#fff"/>',
  beer: '<path d="M16 20h26v34H16z" fill="C"/><path d="M42 28h8v16h-8" fill="none" stroke="C"/><path d="M14 20c0-10 12-10 14-6 4-6 16-2 16 6z" fill="#fff" stroke="C"/>',
  cigarettes:
    '<path d="M18 22h28v32H18z" fill="#fff" stroke="C"/><path d="M18 34h28v20H18z" fill="C"/><path d="M24 10v12m7-10v10m7-12v12" stroke="C"/>',
  soap: '<rect x="10" y="28" width="44" height="22" rx="10" fill="C"/><circle cx="22" cy="18" r="5" fill="none" stroke="C"/><circle cx="36" cy="14" r="3" fill="none" stroke="C"/>',
  bag: '<path d="M14 24h36l3 30H11z" fill="C"/><path d="M24 30V18c0-9 16-9 16 0v12" fill="none" stroke="C"/>',
  shoe: '<path d="M8 26l10 2c4 8 14 10 32 14 6 1 7 8 6 10H8z" fill="C"/><path d="M8 48h48" stroke="#fff"/>',
} as const;

/**
 * The names come from the keys of `DRAWINGS`, so a new drawing there extends this type and
 * `isPicture` with no further change.
 */
export type Picture = keyof typeof DRAWINGS;

/**
 * `createGoods` numbers its colours from 0 to 9, one for each entry here. Changing the order gives
 * products other colours.
 */
const COLOURS = [
  '#d9534f',
  '#e08e2b',
  '#c9a227',
  '#6a994e',
  '#2a9d8f',
  '#3a86c8',
  '#5e60ce',
  '#9d4edd',
  '#b5838d',
  '#8d6e63',
];

/** A small drawn picture; the number chooses its colour. */
export function drawPicture(picture: Picture, colour: number): string {
  // The quotes are part of the search, so a whole attribute value is replaced and a capital C
  // within path data, a curve command, would stay. The colour wraps round: 13 takes entry 3. It
  // must be a whole number from zero up, as a negative remainder finds no entry.
  const drawing = DRAWINGS[picture].replaceAll('"C"', `"${COLOURS[colour % COLOURS.length]}"`);
  // The shapes inherit stroke width, joins and caps from the root element, so they name no more
  // than their colours. The 64-unit box is shown at four times its size.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="256" height="256" stroke-width="3" stroke-linejoin="round" stroke-linecap="round"><rect width="64" height="64" rx="8" fill="#f4f5f7"/>${drawing}</svg>`;
}

/**
 * `Object.hasOwn` keeps inherited names such as "constructor" out. The `in` operator would accept
 * them, and `drawPicture` would then call `replaceAll` on something that is not a text.
 */
export const isPicture = (name: string): name is Picture => Object.hasOwn(DRAWINGS, name);
