import type { ChzValidationData } from '#shared/domain/check-record.ts';

/** What a checker is called in log lines, and what it writes into its records. */
export const MARKS_CHECKER_META = {
  ESP: { name: 'ЕСП (ПИоТ SDK)', source: 'PIoT' },
  CHZ: { name: 'ЧЗ (ВР ПИоТ)', source: 'CHZ' },
} as const;

/** Asks the marking system about codes. */
export interface MarksChecker {
  readonly meta: (typeof MARKS_CHECKER_META)[keyof typeof MARKS_CHECKER_META];
  /** The next codes are of another receipt: what kept silent about the last one's is asked again. */
  beginReceipt?(): void;
  /** A record for each code that it can speak of; nothing while the checker is switched off. */
  checkMarks(marks: string[]): Promise<ChzValidationData[] | undefined>;
}
