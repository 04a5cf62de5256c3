import koffi from 'koffi';
import { logger } from '#shared/logger/logger.ts';
import { FRDriverException } from '../../errors.ts';
import type { FunctionTable, NativeFunction, NativeLibrary } from './library.ts';

const FIRST_CAPACITY = 64;

/** A library whose functions all take the register's handle first. */
export interface HandleLibrary extends NativeLibrary {
  readonly fptr: unknown;
  readonly okResultCode: number;
  readonly functions: { readonly [name: string]: NativeFunction | undefined };
}

/** What drivers of both generations of ATOL's library share: they differ in how a failure shows and what it means. */
export abstract class HandleDriver<Table extends FunctionTable> {
  protected readonly library: HandleLibrary;

  constructor(library: HandleLibrary) {
    this.library = library;
  }

  /** Whether an answer calls for a look at the library's last result. */
  protected abstract isSuspicious(answer: unknown): boolean;
  /** Throws what the last result means. */
  protected abstract checkLastResult(): void;

  /** The checked call. Each failed one leaves one line in the log. */
  protected callMethod(method: keyof Table & string, ...args: unknown[]): unknown {
    try {
      const answer = this.callDirectly(method, ...args);
      if (this.isSuspicious(answer)) this.checkLastResult();
      return answer;
    } catch (error) {
      logger.error(`Непредвиденная ошибка при вызове метода ${method} : ${error}`);
      throw error;
    }
  }

  /** What the check itself calls: checked, a failing one would check itself for ever. */
  protected callDirectly(method: keyof Table & string, ...args: unknown[]): unknown {
    const call = this.library.functions[method];
    if (!call) throw new FRDriverException(`В библиотеке ККТ нет функции ${method}.`);
    return call(this.library.fptr, ...args);
  }

  /** The text that a getter writes: it answers how many characters it needs. */
  protected stringifyMethodResult(method: keyof Table & string, ...extraArgs: unknown[]): string {
    const { char_t } = this.library.osDependentTypes;
    const read = (capacity: number) => {
      const buffer = Buffer.alloc(capacity * koffi.sizeof(char_t));
      const needed = Number(this.callDirectly(method, ...extraArgs, buffer, capacity));
      return { needed, text: String(koffi.decode(buffer, char_t, capacity)) };
    };
    const { needed, text } = read(FIRST_CAPACITY);
    return needed > FIRST_CAPACITY ? read(needed).text : text;
  }
}
