import koffi from 'koffi';

/** The functions of a played library by name. They get what a native function gets: pointers and decoded texts. */
export type PlayedFunctions = Record<string, (...args: never[]) => unknown>;

let bound = 0;

/** A library whose functions are played here: each call goes through the real native conversion, there and back. */
export function playLibrary(functions: PlayedFunctions) {
  return {
    func(convention: string, name: string, result: string, args: string[]) {
      const play = functions[name];
      if (!play) throw new Error(`Cannot find function '${name}' in shared library`);
      const type = koffi.proto(convention, `${name}_${++bound}`, result, args);
      return koffi.decode(koffi.register(play, koffi.pointer(type)), type);
    },
    unload() {},
  };
}

const CHARACTER = process.platform === 'win32' ? 'uint16_t' : 'uint32_t';

/** Writes as much of a text as there is room for, and its closing zero; answers the room that it needs. */
export function writeText(pointer: unknown, capacity: number, text: string): number {
  const units = Array.from(text, (character) => character.codePointAt(0)!);
  const whole = [...units, 0];
  koffi.encode(pointer as never, CHARACTER, whole.slice(0, capacity), Math.min(capacity, whole.length));
  return whole.length;
}

export const writeNumber = (pointer: unknown, type: 'int' | 'double', value: number) =>
  koffi.encode(pointer as never, type, value);

/** The bytes of a text before its closing zero, as the register prints them. */
export function readBytes(pointer: unknown): string {
  const bytes: number[] = [];
  for (let byte: number; ; bytes.push(byte)) {
    byte = (koffi.decode(pointer as never, bytes.length, 'uint8_t', 1) as Uint8Array)[0]!;
    if (byte === 0) return new TextDecoder('ibm866').decode(Uint8Array.from(bytes));
  }
}
