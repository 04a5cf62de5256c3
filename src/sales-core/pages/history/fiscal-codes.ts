import type { FiscalReference } from '#fiscal/records.ts';
import { logger } from '#shared/logger/logger.ts';
import { DEALS, type Sale } from '../../journal/sale.ts';
import { readFiscalReference } from '../../till/register/fiscal-reference.ts';

/** The fiscal data of a sale's receipts, as far as the register has told them. */
export function fiscalReferences({ receipts }: Sale): FiscalReference[] {
  return receipts.flatMap(({ state }) => {
    const stored = state.kind === 'printed' ? state.fiscal.lastdoc : undefined;
    if (!stored) return [];
    try {
      return readFiscalReference(stored);
    } catch (failure) {
      logger.error('Фискальные данные чека неполны', failure);
      return [];
    }
  });
}

/** What the tax service's application reads from a Russian receipt. */
export function fiscalCode({ direction }: Pick<Sale, 'direction'>, reference: FiscalReference): string {
  const { fiscalDateTime, sum, fnNumber, fiscalDocumentNumber, fiscalSign } = reference;
  const [date = '', time = ''] = fiscalDateTime.split(' ');
  const moment = `${date.replaceAll('-', '')}T${time.slice(0, 5).replace(':', '')}`;
  const kind = DEALS[direction].money === 'take' ? 1 : 2;
  return `t=${moment}&s=${sum}&fn=${fnNumber}&i=${fiscalDocumentNumber}&fp=${fiscalSign}&n=${kind}`;
}
