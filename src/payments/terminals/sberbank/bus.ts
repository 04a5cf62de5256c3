import type { Channel } from '#bus/contract.ts';
import type { FuncCode, ParamName } from './codes.ts';

export type Values = Partial<Record<ParamName, string>>;

/** The pinpad component and its files, which only the main process reaches. */
export interface SberbankOperations {
  /** Runs one function of the component; without the component the pinpad counts as not connected. */
  run(func: FuncCode, values: Values): { code: number; values: Values };
  release(): void;
  /** There are files to put in the place of the component's. */
  isReplaceable(): boolean;
  hasBackup(): boolean;
  update(): void;
  restore(): void;
}

export const SBERBANK_BUS_CHANNEL: Channel<SberbankOperations> = 'sberbankBus';
