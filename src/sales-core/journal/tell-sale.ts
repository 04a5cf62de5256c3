import { numberOf } from '#payments/terminals/sale-terminal.ts';
import { formatPrice } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import { asksTerminal, type Payment, type Sale } from './sale.ts';

/** The state of a payment with the id that the terminal was given and, where it has answered, its own number. */
const stateOf = ({ id, state }: Payment) =>
  [state.kind, id, 'slip' in state && numberOf(state.slip)].filter(Boolean).join(' ');

/** A step of a sale in the log, under its receipt's number: whoever has only the log must see what became of the money. */
export function tellSale(step: string, { id, direction, payments, receipts, body }: Sale) {
  const { name, sum, cashierId, saleSyncId } = body.document;
  logger.info(`Чек ${name}: ${step}`, {
    id,
    direction,
    cashierId,
    // Of a return: the id of its sale.
    saleSyncId,
    sum: formatPrice(sum),
    change: formatPrice(body.change),
    payments: payments.map(
      // Only a terminal's payment has steps on its way, and is found again in the bank's book.
      (part) => `${part.way} ${formatPrice(part.sum)}${asksTerminal(part.way) ? `: ${stateOf(part)}` : ''}`,
    ),
    receipts: receipts.map(({ total, state }) => {
      const number = state.kind === 'printed' ? (state.fiscal.lastdoc?.fiscalDocumentNumber ?? '') : '';
      return `${formatPrice(total)}: ${state.kind} ${number}`.trim();
    }),
  });
}
