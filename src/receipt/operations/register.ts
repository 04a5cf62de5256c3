import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { logger } from '#shared/logger/logger.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import type { ReceiptHost } from '../host.ts';

const RESET_TIMEOUT = 3000;

/** Without a register, or with one that names no tax system, every tax system is supported. */
export function taxSystemNotSupported({ ac }: ReceiptHost, taxSystem?: TaxSystem): boolean {
  const { taxSystems = [] } = ac.localSettings.fr ?? {};
  return taxSystem !== undefined && taxSystems.length > 0 && !taxSystems.includes(taxSystem);
}

/** Lets the register forget the codes of the receipt before. It may fail or keep silent: the sale goes on. */
export async function clearRegisterMarks({ ac }: ReceiptHost): Promise<void> {
  if (!ac.localSettings.fr) return;
  try {
    await within(RESET_TIMEOUT, ac.frDriverManager.clearMarkingCodeValidationResult());
  } catch (error) {
    const message =
      error instanceof TimeLimitError ? 'Возможно, проблема с ККТ, попробуйте её перезагрузить' : String(error);
    logger.log({ logger: 'ADD POSITION EXECUTOR', moment: Date.now(), level: 'warn', message });
  }
}
