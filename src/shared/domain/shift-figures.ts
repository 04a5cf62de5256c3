import { type Kopecks, kopecks } from './money.ts';

/** The sums of all operations of one kind in a shift; never negative. The ways of paying add up to the total. */
export type OperationFigures = { count: number } & Record<
  'cash' | 'noncash' | 'debt' | 'prepaid' | 'total',
  Kopecks
> & {
    /** Of what isn't cash: the sums that went through applications, which report them apart. */
    apps: readonly { name: string; sum: Kopecks }[];
    /** The sum of a terminal that isn't connected. */
    separate: Kopecks;
    /** And what was paid by the service's QR codes. */
    byCode: Kopecks;
  };

export const OPERATION_KINDS = ['sale', 'return', 'deposit', 'deposit-return', 'cash-in', 'cash-out', 'debt'] as const;
export type OperationKind = (typeof OPERATION_KINDS)[number];

export type ShiftFigures = Record<OperationKind, OperationFigures>;

const NONE = kopecks(0);
const NOTHING: OperationFigures = {
  count: 0,
  cash: NONE,
  noncash: NONE,
  debt: NONE,
  prepaid: NONE,
  total: NONE,
  apps: [],
  separate: NONE,
  byCode: NONE,
};

export const NO_FIGURES = Object.fromEntries(OPERATION_KINDS.map((kind) => [kind, NOTHING])) as ShiftFigures;

/** All that the shift has brought into the drawer, less what it has taken out. */
export const cashOfShift = (figures: ShiftFigures): Kopecks =>
  (cashProceeds(figures) + figures['cash-in'].cash - figures['cash-out'].cash) as Kopecks;

/** What the drawer gained by trade: cash put in and taken out is no proceeds. */
export function cashProceeds(figures: ShiftFigures): Kopecks {
  const { sale, deposit, debt } = figures;
  return (sale.cash + deposit.cash + debt.cash - figures.return.cash - figures['deposit-return'].cash) as Kopecks;
}
