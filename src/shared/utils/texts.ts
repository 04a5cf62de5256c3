/** The code units of a text in upper-case hexadecimal, without leading zeros. */
export function asciiToHex(str: string): string {
  return codeUnits(str, (code) => code.toString(16).toUpperCase());
}

/** A colour made of the first characters of a text. */
export function stringToHexColor(str: string): string {
  return `#${codeUnits(str, (code) => code.toString(16).padStart(2, '0')).slice(0, 6)}`;
}

function codeUnits(str: string, write: (code: number) => string): string {
  return Array.from({ length: str.length }, (_, index) => write(str.charCodeAt(index))).join('');
}

export function toCamelCase(str: string): string {
  const joined = str.toLowerCase().replace(/[-_\s.]+(.?)/g, (_, next: string) => next.toUpperCase());
  return joined.charAt(0).toLowerCase() + joined.slice(1);
}

/** A value of a component's property as the name of a style class. */
export function propToCamelCaseCn(prop: unknown): string {
  return toCamelCase(String(prop));
}

/** The texts of some keys as a Russian enumeration: "имя, почту и телефон". */
export function joinWithComma<K extends string>(strings: readonly K[], fieldTextList: Readonly<Record<K, string>>) {
  const texts = strings.map((key) => fieldTextList[key]);
  const last = texts.pop() ?? '';
  return texts.length ? `${texts.join(', ')} и ${last}` : last;
}

/** A text whose apostrophes are those of the keyboard: Uzbek letters have their own, and people type what they find. */
export const plainApostrophes = (text: string): string => text.replace(/[`´‘’ʻʼ]/g, "'");

const HTML_ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** A text as the content of an HTML element or of a quoted attribute. */
export const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => HTML_ENTITIES[sign]!);
