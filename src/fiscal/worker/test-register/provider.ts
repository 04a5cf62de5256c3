import { delay } from '#shared/utils/retry.ts';
import { fiscalErrorByName } from '../../errors.ts';
import type { ConnectionRecord, TestFault } from '../../operations.ts';
import type { FiscalConnection, FiscalProvider } from '../fiscal-driver.ts';
import { inTurnAt } from '../one-by-one.ts';
import { RegisterDriver } from '../register/driver.ts';
import type { Register } from '../register/register.ts';
import { TestBook } from './book.ts';
import { TestRegister } from './register.ts';
import { FrSettingsFile } from './settings-file.ts';

/** A register remembers its documents whoever connects to it: one book a paper file, one for all without. */
const books = new Map<string | undefined, TestBook>();

function openBook(paperPath: string | undefined): TestBook {
  const book = books.get(paperPath) ?? new TestBook(paperPath);
  books.set(paperPath, book);
  return book;
}

function takeFault(operation: unknown): TestFault | undefined {
  const { failNext, ...rest } = FrSettingsFile.current;
  if (failNext?.operation !== operation) return undefined;
  FrSettingsFile.load(rest);
  return failNext;
}

/** Other settings end the wait. */
async function wait(milliseconds: number): Promise<void> {
  const settings = FrSettingsFile.current;
  const start = performance.now();
  while (FrSettingsFile.current === settings && performance.now() - start < milliseconds) await delay(20);
}

/** The same register with the one fault that the settings ask for. */
function withFaults(register: Register): Register {
  return new Proxy(register, {
    get(target, name) {
      const member = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return async (...args: unknown[]) => {
        const fault = takeFault(name);
        const fail = async () => {
          if (fault?.delay) await wait(fault.delay);
          if (fault?.error) throw fiscalErrorByName(fault.error);
        };
        if (fault?.when !== 'after') await fail();
        const answer = await member.apply(target, args);
        if (fault?.when === 'after') await fail();
        return answer;
      };
    },
  });
}

/** Connects the register without a device, whatever the way. */
export class TestProviderMock implements FiscalProvider {
  readonly #ffd: string;
  readonly #paperPath: string | undefined;

  constructor(ffd = '1.05', paperPath?: string) {
    this.#ffd = ffd;
    this.#paperPath = paperPath;
  }

  connectTS = (port: string) => this.#connect(port);
  connectTCPFromTS = (address: string, port: string | number) => this.#connect(`${address}:${port}`);
  connectUSBFromTS = () => this.#connect('USB');
  connectAsync = async ({ address, port }: ConnectionRecord) => this.#connect(`${address}:${port}`);
  findTS = (_speed: unknown, ports: string[]) => this.#connect(ports[0] ?? '');
  findTCPFromTS = this.connectTCPFromTS;
  findUSBFromTS = this.connectUSBFromTS;

  /** The printed documents: this register's log is its paper. */
  async sendLogs(since: string | number = 0): Promise<string[]> {
    return openBook(this.#paperPath).textsSince(new Date(since).getTime());
  }

  #connect(port: string): FiscalConnection {
    const register = new TestRegister(openBook(this.#paperPath), this.#ffd);
    const { sn, fiscal } = register.facts;
    return {
      driver: new RegisterDriver(withFaults(register), inTurnAt(`test ${this.#paperPath}`)),
      // By the type it is known what a register can print: this one also parts of a pack, like a Pirit.
      device: { config: JSON.stringify({ type: 'pirit' }), fiscal, name: 'Тестовая ККТ', port, sn },
    };
  }
}
