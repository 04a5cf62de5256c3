/** The taxation system of a position or of a register. */
export const TaxSystem = {
  GeneralTaxSystem: 'GENERAL_TAX_SYSTEM',
  SimplifiedTaxSystemIncome: 'SIMPLIFIED_TAX_SYSTEM_INCOME',
  SimplifiedTaxSystemIncomeOutcome: 'SIMPLIFIED_TAX_SYSTEM_INCOME_OUTCOME',
  UnifiedAgriculturalTax: 'UNIFIED_AGRICULTURAL_TAX',
  PresumptiveTaxSystem: 'PRESUMPTIVE_TAX_SYSTEM',
  PatentBased: 'PATENT_BASED',
} as const;
export type TaxSystem = (typeof TaxSystem)[keyof typeof TaxSystem];

/** The word for each tax system in the fiscal receipt record. */
export const FISCAL_TAXATION_TYPES = {
  GENERAL_TAX_SYSTEM: 'osn',
  SIMPLIFIED_TAX_SYSTEM_INCOME: 'usnIncome',
  SIMPLIFIED_TAX_SYSTEM_INCOME_OUTCOME: 'usnIncomeOutcome',
  UNIFIED_AGRICULTURAL_TAX: 'esn',
  PRESUMPTIVE_TAX_SYSTEM: 'envd',
  PATENT_BASED: 'patent',
} as const satisfies Record<TaxSystem, string>;
export type FiscalTaxationType = (typeof FISCAL_TAXATION_TYPES)[TaxSystem];

export const TAX_SYSTEMS_BY_FISCAL_TYPE = Object.fromEntries(
  Object.entries(FISCAL_TAXATION_TYPES).map(([system, word]) => [word, system]),
) as Record<FiscalTaxationType, TaxSystem>;
