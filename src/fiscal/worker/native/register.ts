import type { MemoryState } from '../../records.ts';
import type { RegisterFacts } from '../register/register.ts';

type Remembered = Pick<MemoryState, 'lastReceipt' | 'cashInDrawer'> & { documentNumber: number; shiftNumber?: string };

/** What the registers behind their makers' libraries have in common. */
export abstract class NativeRegister<Driver> {
  readonly is54fz = true;
  readonly facts: RegisterFacts;
  protected readonly driver: Driver;
  readonly #registrationNumber: string;

  constructor(driver: Driver, facts: RegisterFacts, registrationNumber: string) {
    this.driver = driver;
    this.facts = facts;
    this.#registrationNumber = registrationNumber;
  }

  abstract continuePrint(): Promise<void>;

  /** Of the newest document such a register tells the number alone: moment and sign are those of the last receipt. */
  protected memoryOf({ documentNumber, shiftNumber, lastReceipt, cashInDrawer }: Remembered): MemoryState {
    return {
      documentNumber,
      lastReceipt,
      fiscalParams: {
        fiscalDocumentDateTime: lastReceipt?.fiscalDateTime,
        shiftNumber,
        registrationNumber: this.#registrationNumber,
        fiscalDocumentNumber: String(documentNumber),
        fiscalDocumentSign: lastReceipt?.fiscalSign,
        receiptsCount: lastReceipt && Number(lastReceipt.num),
        fnNumber: this.facts.fnNumber,
      },
      cashInDrawer,
    };
  }

  /** What fails halfway leaves no open document behind: the next one could not begin. */
  protected async inDocument(work: () => Promise<void>): Promise<void> {
    await work().catch(async (failure) => {
      await this.continuePrint().catch(() => {});
      throw failure;
    });
  }
}
