/**
 * Digs names, API entries and readable texts out of thrown values whose shape is not known
 * beforehand. The walks through nested objects pass a set of visited objects along, so a cycle
 * ends the search instead of overflowing the stack. Names come from the object, its `$classData`,
 * its `stackdata`, its stack and its prototypes; API entries come from `errors` arrays at any
 * depth. Blank texts count as absent throughout.
 */
type Fields = Record<string, unknown>;

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
/**
 * Wrapping and flattening lets a single text and a list go the same way: [' ', 'Нет бумаги'] gives
 * 'Нет бумаги'. Lists nested deeper are not opened.
 */
const firstText = (value: unknown) => [value].flat().find(isText);

/** What an object inherits from, but for the root of all. */
function parentsOf(value: object): Fields[] {
  // Nearest parent first; an object without a prototype ends the chain just as a plain one does.
  const parent = Object.getPrototypeOf(value);
  return parent === null || parent === Object.prototype ? [] : [parent, ...parentsOf(parent)];
}

function getClassDataNames({ $classData }: Fields): unknown[] {
  if (!isObject($classData)) return [];
  const { name, ancestors } = $classData;
  return [name, ...(isObject(ancestors) ? Object.keys(ancestors) : [])];
}

/** Everything by which a thrown value may be known. */
function getErrorNames(error: unknown, visited = new Set<unknown>()): string[] {
  if (!isObject(error) || visited.has(error)) return [];
  visited.add(error);
  return [
    error.name,
    error.constructor?.name,
    ...getClassDataNames(error),
    ...getErrorNames(error.stackdata, visited),
    error.stack,
    ...parentsOf(error).flatMap((parent) => [parent.constructor?.name, ...getClassDataNames(parent)]),
  ].filter(isText);
}

/** A class that only extends the searched one counts as well, and so does a stack that mentions it. */
export const hasErrorName = (error: unknown, name: string) => getErrorNames(error).some((own) => own.includes(name));

/**
 * Entries of the object's own `errors` come before those found deeper, so the first message is the
 * outermost. Array fields are opened item by item, which is how { answer: [{ errors: [...] }] } is
 * reached.
 */
function getApiErrors(value: unknown, visited = new Set<unknown>()): Fields[] {
  if (!isObject(value) || visited.has(value)) return [];
  visited.add(value);
  const own = Array.isArray(value.errors) ? value.errors.filter(isObject) : [];
  const inFields = Object.values(value).flatMap((field) => [field].flat());
  return [...own, ...inFields.flatMap((item) => getApiErrors(item, visited))];
}

export const hasApiErrorCode = (error: unknown, code: number) =>
  getApiErrors(error).some((entry) => entry.code === code);

export const getFirstApiErrorMessage = (error: unknown) =>
  getApiErrors(error)
    .map((entry) => entry.error)
    .find(isText);

/**
 * The order decides which text wins if several fields have one.
 */
const CORE_FIELDS = ['msgs', 'messages', 'messageList', 'coreMessages'];

function getFirstCoreFieldMessage(source: Fields): string | undefined {
  const texts = CORE_FIELDS.map((name) => {
    const field = source[name];
    if (typeof field !== 'function') return firstText(field);
    try {
      // The method needs its object as `this`, since it may read the text from there. One that
      // throws counts as having no text, so the search goes on.
      return firstText(field.call(source));
    } catch {
      return undefined;
    }
  });
  return texts.find(isText);
}

/** What an error of the sales core says, wherever in it that stands. */
export function getFirstCoreMessage(value: unknown, visited = new Set<unknown>()): string | undefined {
  if (!isObject(value) || visited.has(value)) return undefined;
  visited.add(value);
  const own = getFirstCoreFieldMessage(value);
  if (own) return own;
  for (const [key, field] of Object.entries(value)) {
    // A bare text counts only under a key that contains 'msg' or 'message' in any case; under
    // other keys just objects are searched further.
    const found = (/msg|message/i.test(key) && firstText(field)) || getFirstCoreMessage(field, visited);
    if (found) return found;
  }
  // Reading a field by name already sees inherited ones. This last pass helps where an own field
  // without a text hides a parent's field that has one.
  return parentsOf(value).map(getFirstCoreFieldMessage).find(isText);
}

/** The text of one field. */
export const textIn = (value: unknown, field: 'msg' | 'message') =>
  isObject(value) && isText(value[field]) ? value[field] : undefined;
