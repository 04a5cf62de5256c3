import { formatPrice } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import type { Sale } from './sale.ts';

/** A step of a sale in the log, under its receipt's number: whoever has only the log must see what became of the money. */
export function tellSale(step: string, { id, direction, payments, receipts, body }: Sale) {
  const { name, sum } = body.document;
  logger.info(`Чек ${name}: ${step}`, {
    id,
    direction,
    sum: formatPrice(sum),
    payments: payments.map((part) => `${part.way} ${formatPrice(part.sum)}: ${part.state.kind}`),
    receipts: receipts.map(({ total, state }) => {
      const number = state.kind === 'printed' ? (state.fiscal.lastdoc?.fiscalDocumentNumber ?? '') : '';
      return `${formatPrice(total)}: ${state.kind} ${number}`.trim();
    }),
  });
}
