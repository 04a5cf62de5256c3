import { basename } from 'node:path';
import koffi from 'koffi';
import { FRDriverException } from '../../errors.ts';

export type NativeFunction = (...args: unknown[]) => unknown;

export interface LibraryHandle {
  func(convention: string, name: string, result: string, args: string[]): NativeFunction;
  unload(): void;
}

/** The way into native libraries; drivers are tested on a library that this gives in place of a vendor's. */
export interface ForeignFunctions {
  readonly platform: string;
  load(path: string): LibraryHandle;
}

const system: ForeignFunctions = {
  platform: process.platform,
  load: (path) => koffi.load(path) as LibraryHandle,
};

export interface LoadOptions {
  /** The platforms for which the vendor's library exists. */
  supportedOs: readonly string[];
}

/** A vendor's functions by name: the type of the answer, then those of the arguments. */
export type FunctionTable = Readonly<Record<string, readonly [result: string, ...args: string[]]>>;

const FILE_EXTENSIONS: Record<string, string> = { win32: '.dll', linux: '.so', darwin: '.dylib' };

/** How Windows refuses a library that was built for other programs: mostly the vendor's driver for those of 32 bits. */
const IS_OTHER_KIND = /Cannot load '.+' DLL in '.+' process/;

/** The base of every vendor's binding: the right file, the calling convention and the width of texts. */
export class NativeLibrary {
  readonly funcCallConvention = '__stdcall';
  readonly currentOS: string;
  readonly lib: LibraryHandle;
  /** The older build of a vendor's library may want its functions bound in another way. */
  readonly isOldVersion: boolean;
  osDependentTypes!: { wcstr: string; char_t: string };
  readonly #foreign: ForeignFunctions;

  /** `libPath` has no file extension. */
  constructor(libPath: string, loadOptions: LoadOptions, foreign = system) {
    this.#foreign = foreign;
    this.currentOS = foreign.platform;
    this.lib = this.load(libPath, loadOptions);
    this.isOldVersion = libPath.endsWith('_old');
    this.defineOsDependentTypes(this.currentOS);
  }

  defineFileExtension(os: string): string {
    const extension = FILE_EXTENSIONS[os];
    if (!extension) throw new Error(`Расширение файла библиотеки не определено для платформы ${os}`);
    return extension;
  }

  defineOsDependentTypes(os: string): { wcstr: string; char_t: string } {
    this.osDependentTypes =
      os === 'win32' ? { wcstr: 'str16', char_t: 'char16_t' } : { wcstr: 'str32', char_t: 'char32_t' };
    return this.osDependentTypes;
  }

  func(name: string, returnType: string, args: string[]): NativeFunction {
    return this.lib.func(this.funcCallConvention, name, returnType, args);
  }

  /** The functions of a table; "wcstr" is a text. One that the loaded build lacks is absent, its neighbours still work. */
  bind<Table extends FunctionTable>(table: Table): { [Name in keyof Table]?: NativeFunction } {
    const bound: Record<string, NativeFunction> = {};
    for (const [name, [result, ...args]] of Object.entries(table)) {
      const types = args.map((type) => (type === 'wcstr' ? this.osDependentTypes.wcstr : type));
      try {
        bound[name] = this.func(name, result, types);
      } catch (error) {
        if (!String(error).includes(`'${name}'`)) throw error;
      }
    }
    return bound as { [Name in keyof Table]?: NativeFunction };
  }

  load(path: string, { supportedOs }: LoadOptions): LibraryHandle {
    try {
      const extension = this.defineFileExtension(this.currentOS);
      if (!supportedOs.includes(this.currentOS)) {
        throw new Error(`Библиотека не поддержана для платформы ${this.currentOS}`);
      }
      return this.#foreign.load(path + extension);
    } catch (error) {
      const reason = IS_OTHER_KIND.test(String(error))
        ? `${basename(path)} не подходит этой кассе: установите драйвер производителя ККТ для 64-битных программ (${process.arch}).`
        : error;
      throw new FRDriverException(`Не удалось загрузить библиотеку. ${reason}`, { cause: error });
    }
  }

  unload(): void {
    this.lib.unload();
  }
}
