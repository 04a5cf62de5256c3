import type { ErrorEntry } from '#api/errors.ts';
import { showAlert } from './alerts.ts';

const SPECIAL_CODES = [54000, 1094];

/** Shows the errors of the fiscal API that the cashier has to know of; answers whether there was one. */
export function handleResponseSpecialError({ status, data }: { status: number; data?: unknown }): boolean {
  if (status !== 412 && status !== 504) return false;
  const errors = (data as { errors?: readonly ErrorEntry[] } | null | undefined)?.errors ?? [];
  if (!errors.some(({ code }) => SPECIAL_CODES.includes(code))) return false;
  showAlert({ content: errors[0]!.error });
  return true;
}
