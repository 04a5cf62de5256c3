import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { arrayToMapGrouppedBy } from '#shared/utils/lists.ts';
import type { ReceiptPosition } from './positions.ts';

/** Something for each tax system of a receipt, in the fixed order; `undefined` stands for rows without one. */
export type ByTaxSystem<T> = ReadonlyMap<TaxSystem | undefined, T>;

/** The order in which final receipts are made. */
const ORDER: readonly (TaxSystem | undefined)[] = [
  TaxSystem.PresumptiveTaxSystem,
  TaxSystem.SimplifiedTaxSystemIncomeOutcome,
  TaxSystem.UnifiedAgriculturalTax,
  TaxSystem.SimplifiedTaxSystemIncome,
  TaxSystem.GeneralTaxSystem,
  TaxSystem.PatentBased,
  undefined,
];

export function groupPositionsByTax<P extends ReceiptPosition>(positions: readonly P[]): ByTaxSystem<readonly P[]> {
  const groups = arrayToMapGrouppedBy(positions, ({ taxSystem }) => taxSystem);
  return new Map(
    ORDER.flatMap((taxSystem) => {
      const group = groups.get(taxSystem);
      return group ? [[taxSystem, group]] : [];
    }),
  );
}
