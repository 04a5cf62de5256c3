import { logger } from '#shared/logger/logger.ts';

type Details = { answer?: object; error?: unknown; [field: string]: unknown };

/** Logs one step of an exchange with a terminal. Slips stay out: they may name the customer's card. */
export function logExchange(message: string, { answer, ...details }: Details) {
  const told = answer && Object.fromEntries(Object.entries(answer).filter(([name]) => name !== 'receiptData'));
  const level = 'error' in details ? 'error' : 'info';
  logger.log({ logger: 'HTTP Client', level, message, ...details, ...(told && { answer: told }) });
}
