/*
 * Holds the state of the bonus window: the kind of transaction, the step with its texts, the
 * points and the flags of a running recalculation. Every setter goes through `#change`, which lays
 * the given fields over the state and keeps the rest. No setter tidies up after another: a new
 * transaction, for example, leaves the error and the step alone, so the caller has to reset them.
 */
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/** The purchase earns points, or points are written off against it. */
export type TransactionKind = 'EARN' | 'SPEND';

export const SPEND_CONFIRMATION = 'SPEND_CONFIRMATION';
type Step = 'CALCULATION' | typeof SPEND_CONFIRMATION;

type State = {
  currentTransaction: TransactionKind;
  /** Of the last recalculation. */
  error?: string;
  step: Step;
  title: string;
  textBtn: string;
  isTransactionRecalc: boolean;
  isBonusToSpendRecalc: boolean;
  bonusToEarn: number;
  newBonusToSpend: number;
  /** The most that was offered so far. */
  maxBonusToSpend?: number;
  /** The number of points is being changed. */
  isEdited: boolean;
};

/**
 * The texts are looked up once, as the module loads.
 */
const START: State = {
  currentTransaction: 'EARN',
  step: 'CALCULATION',
  title: uikitTxt('bonus-view.title'),
  textBtn: uikitTxt('bonus-view.continue-button'),
  isTransactionRecalc: false,
  isBonusToSpendRecalc: false,
  bonusToEarn: 0,
  newBonusToSpend: 0,
  isEdited: false,
};

export class BonusViewStore extends DialogStore<State> {
  constructor() {
    super(START);
  }

  setCurrentTransaction = (currentTransaction: TransactionKind) => this.#change({ currentTransaction });
  setIsTransactionRecalc = (isTransactionRecalc: boolean) => this.#change({ isTransactionRecalc });
  setIsBonusToSpendRecalc = (isBonusToSpendRecalc: boolean) => this.#change({ isBonusToSpendRecalc });
  setIsEdited = (isEdited: boolean) => this.#change({ isEdited });
  /**
   * Without an argument it clears the error, as the undefined is laid over the old text.
   */
  setError = (error?: string) => this.#change({ error });

  /**
   * Step and texts go in as one change, so no reader sees the new step under the old title.
   */
  changeStep(step: Step) {
    const isCalculation = step === 'CALCULATION';
    this.#change({
      step,
      title: uikitTxt(isCalculation ? 'bonus-view.title' : 'bonus-view.points-debit-title'),
      textBtn: uikitTxt(isCalculation ? 'bonus-view.continue-button' : 'bonus-view.confirm-write-off-button'),
    });
  }

  /**
   * The offer never shrinks: after counts of 500 and 100, `newBonusToSpend` is 100 and
   * `maxBonusToSpend` still 500, so the buyer can go back up.
   */
  setBonus(transaction: TransactionKind, count = 0) {
    if (transaction === 'EARN') this.#change({ bonusToEarn: count });
    else this.#change({ newBonusToSpend: count, maxBonusToSpend: Math.max(this.state.maxBonusToSpend ?? 0, count) });
  }

  #change(change: Partial<State>): void {
    this.setState((state) => ({ ...state, ...change }));
  }
}
