import type { FiscalOperationName } from '../operations.ts';

type Sender = (action: FiscalOperationName, payload: unknown[]) => Promise<unknown>;

export interface FrDriverMockParams {
  testId?: string;
  /** Fixed answers by operation; whatever has none goes to the register. */
  answers?: Partial<Record<FiscalOperationName, unknown>>;
}

/** Stands between the page and the register in automated UI runs: keeps what was asked and answers what it is told to. */
export const frDriverBusMockService = {
  params: {} as FrDriverMockParams,
  calls: [] as { action: FiscalOperationName; payload: unknown[] }[],

  get testId(): string | undefined {
    return this.params.testId;
  },

  init(params: FrDriverMockParams): void {
    this.params = params;
    this.calls = [];
  },

  async proxySend(action: FiscalOperationName, payload: unknown[], sender: Sender): Promise<unknown> {
    this.calls.push({ action, payload });
    const { answers = {} } = this.params;
    return Object.hasOwn(answers, action) ? answers[action] : sender(action, payload);
  },
};
