import type { ChzValidationData } from '#shared/domain/check-record.ts';

/** What a checker is called in log lines, and what it writes into its records. */
export const MARKS_CHECKER_META = {
  ESP: { name: 'ЕСП (ПИоТ SDK)', source: 'PIoT' },
  CHZ: { name: 'ЧЗ (ВР ПИоТ)', source: 'CHZ' },
} as const;

/** Asks the marking system about codes. */
export interface MarksChecker {
  readonly meta: (typeof MARKS_CHECKER_META)[keyof typeof MARKS_CHECKER_META];
  /** Whoever has kept silent before is asked about the next codes, but not within `rest` milliseconds of it. */
  renewPatience?(rest?: number): void;
  /** A record for each code that it can speak of; nothing while the checker is switched off. */
  checkMarks(marks: string[]): Promise<ChzValidationData[] | undefined>;
}
