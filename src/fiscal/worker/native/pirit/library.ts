/*
 * Describes the C functions of the library to koffi and makes them callable as members of a class.
 * Loading the module registers the structures by name, since signatures refer to structures by
 * name. The constructor then has the base class open the library, binds the table and copies the
 * resulting functions onto the instance.
 */
import koffi from 'koffi';
import { OWN_FUNCTIONS, PIRIT_STRUCTURES } from '../../pirit/codes.ts';
import { type ForeignFunctions, type FunctionTable, type NativeFunction, NativeLibrary } from '../library.ts';

/** What a command that asks for data answers. */
export interface MData {
  /**
   * The data can be used only when this is 0.
   */
  errCode: number;
  data: Uint8Array;
  dataLength: number;
}

for (const [name, fields] of Object.entries(PIRIT_STRUCTURES)) koffi.struct(name, fields);

/**
 * A byte pointer rather than koffi's `str`, which would convert JavaScript strings to UTF-8.
 */
const TEXT = 'uint8_t *';
const texts = (count: number) => Array<string>(count).fill(TEXT);
const numbers = (count: number) => Array<string>(count).fill('int');
const amounts = (count: number) => Array<string>(count).fill('double');

/**
 * The first entry is the return type, the rest are the parameters in order. libAddPosition thus
 * returns an int and takes ten: two texts, two doubles, four ints, a text and a double. TypeScript
 * cannot compare this with the C side, so a wrong count or type shows only when the function is
 * called.
 */
const FUNCTIONS = {
  getStatusFlags: ['int', ...Array<string>(3).fill('int *')],
  getKKTInfo: ['int', 'int', TEXT],
  libOpenDocument: ['int', ...numbers(2), TEXT, 'int'],
  libOpenDocumentEx: ['int', ...numbers(2), TEXT, ...numbers(2)],
  libSetBuyerAddress: ['int', TEXT],
  libPrintString: ['int', TEXT, 'int'],
  libPrintRequsit: ['int', ...numbers(2), ...texts(4)],
  libAddPosition: ['int', ...texts(2), ...amounts(2), ...numbers(4), TEXT, 'double'],
  libAddPositionEx: ['int', ...texts(2), ...amounts(2), ...numbers(5)],
  libAddPositionLarge: ['int', ...texts(2), ...amounts(2), ...numbers(4), 'double', ...numbers(2), TEXT],
  libSetExtraRequisiteEx: ['int', ...texts(18)],
  libMarkCodeValidation: ['MData', ...texts(2), ...numbers(3)],
  libConfirmMarkCode: ['int', 'int'],
  libAddMarkCode: ['int', TEXT, ...numbers(3)],
  libSendCommand: ['int', ...numbers(2), ...texts(10)],
  libSendCommandAsync: ['int', ...numbers(2), ...texts(10)],
  libAddPaymentD: ['int', 'int', 'double', TEXT],
  libDoCheckCorrection: ['int', TEXT, ...amounts(2), 'int'],
  libDoCheckCorrectionEx: ['int', TEXT, ...amounts(5), 'int', 'MPiritDateStruct *', ...texts(2), ...amounts(6)],
  libPrintXReport: ['int', TEXT],
  libPrintZReport: ['int', TEXT, 'int'],
  libCurrentStatusReport: ['int', TEXT],
  libReadSettingsTable: ['MData', ...numbers(2)],
  libWriteSettingsTable: ['int', ...numbers(2), TEXT],
  libGetExErrorInfo: ['MData', 'int'],
  ...OWN_FUNCTIONS,
} satisfies FunctionTable;

/**
 * `satisfies` keeps the literal keys of the table, so this is a union of exact names and not just
 * string.
 */
export type PiritFunctionName = keyof typeof FUNCTIONS;

/**
 * Partial, because a build may lack some functions: check a member for undefined before calling
 * it.
 */
export interface PiritNativeLibrary extends Readonly<Partial<Record<PiritFunctionName, NativeFunction>>> {}

/** The Pirit library: one member for each function that the loaded build has. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the members are those of the table above.
export class PiritNativeLibrary extends NativeLibrary {
  constructor(libPath: string, foreign?: ForeignFunctions) {
    super(libPath, { supportedOs: ['win32', 'linux'] }, foreign);
    Object.assign(this, this.bind(FUNCTIONS));
  }
}
