import type { Frame, Stack } from './event.ts';
import type { Words } from './vocabulary.ts';

const IDENTIFIER = /^[\w.$:<>()[\] /+*-]{1,160}$/;
const OWN_FOLDER = '/resources/app/';
/** Folders of the sources, as the source maps name them. */
const SOURCE_ROOTS = ['ui-kit', 'shared', 'screens', 'devices', 'sales-core', 'fiscal'];
/** What is installed is JavaScript: whose path ends so holds no folder of a cashier. */
const SOURCE_FILE = /\.tsx?$/;

export const pick = (words: Words, value: unknown): string | undefined =>
  typeof value === 'string' && words.test(value) ? value : undefined;

/** Names of code: an e-mail address never passes. */
export const identifier = (value: unknown) => pick(IDENTIFIER, value);

export const oneOf = (list: readonly string[], value: unknown): string | undefined =>
  typeof value === 'string' && list.includes(value) ? value : undefined;

export const wholeNumber = (value: unknown, least = Number.MIN_SAFE_INTEGER): number | undefined =>
  Number.isSafeInteger(value) && (value as number) >= least ? (value as number) : undefined;

/** Only the fields that pass their test; nothing but a new record leaves here. */
export function withoutUndefined<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutUndefined) as T;
  if (typeof value !== 'object' || value === null || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const fields = Object.entries(value).filter(([, field]) => field !== undefined);
  return Object.fromEntries(fields.map(([name, field]) => [name, withoutUndefined(field)])) as T;
}

/** A file's name without the folders of whoever uses the register. */
export function filename(value: unknown): string | undefined {
  if (typeof value !== 'string' || value === '') return undefined;
  const path = value.replaceAll('\\', '/').replace(/[?#].*$/s, '');
  if (path.startsWith('app:///')) return path;
  const own = path.toLowerCase().lastIndexOf(OWN_FOLDER);
  if (own >= 0) return `app:///${path.slice(own + OWN_FOLDER.length)}`;
  const parts = path.split('/');
  const root = parts.findIndex((part, place) => SOURCE_ROOTS.includes(part) && place < parts.length - 1);
  if (root >= 0 && SOURCE_FILE.test(path)) return `bundle:///${parts.slice(root).join('/')}`;
  return parts.at(-1)!.replace(/[^\w.() -]/g, '_');
}

/** "$c_Lapp_receipt_LimitError" is "LimitError": a sales core built elsewhere names its classes so. */
export function coreClassName(type: string): string {
  const [, path] = /^\$[a-z]{1,2}_(.+?)\$?$/.exec(type) ?? [];
  if (!path) return type;
  // "$und" is an underscore inside a part: it must not end one.
  const name = path.split('_').at(-1)!.replaceAll('$und', '_');
  return /^[a-z][\w$]*$/i.test(name) ? name : type;
}

/** Without the variables and the lines of source that a stack may carry. */
export function safeStack(stack: Stack | undefined): Stack | undefined {
  if (!stack) return undefined;
  const frames = stack.frames?.map(
    (frame): Frame => ({
      filename: filename(frame.filename),
      abs_path: filename(frame.abs_path),
      function: identifier(frame.function),
      module: identifier(frame.module),
      lineno: frame.lineno,
      colno: frame.colno,
      in_app: frame.in_app,
      instruction_addr: frame.instruction_addr,
    }),
  );
  return { frames };
}

/** Scheme, host and the words of the path: ids, numbers, names, queries and passwords stay here. */
export function sanitizeUrl(value: unknown): string | undefined {
  if (typeof value !== 'string' || !URL.canParse(value)) return undefined;
  const { protocol, host, pathname } = new URL(value);
  if (protocol !== 'https:' && protocol !== 'http:') return undefined;
  const path = pathname.split('/').map((part) => (part === '' || /^[a-z][a-z_.-]{0,39}$/i.test(part) ? part : ':id'));
  return `${protocol}//${host}${path.join('/')}`;
}
