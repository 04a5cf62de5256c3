import type { ApplicationContext } from '#shared/domain/context.ts';
import { FISCAL_TAXATION_TYPES } from '#shared/domain/tax-systems.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { DEALS, type DealKind } from '../journal/sale.ts';
import type { Seller } from './register/receipt-record.ts';
import type { ShiftManager } from './shift/shift-manager.ts';

/** Where an operation is booked, and who sells there. */
export interface Place {
  readonly shiftId: string;
  /** The operation's number, as people and the log name it: the shift's with its own. */
  readonly name: string;
  readonly seller: Seller;
  readonly hasRegister: boolean;
}

/** Whether there is a printer for slips and reports: the fiscal module of Uzbekistan prints nothing but its receipts. */
export const canPrint = ({ retailHasFR }: Pick<ApplicationContext, 'retailHasFR'>) =>
  retailHasFR() && !Settings.get.rules.hasFiscalModule;

/**
 * Whether money is taken that buys nothing: it is on a receipt, too, and the fiscal module of Uzbekistan takes no line
 * without the code of goods.
 */
export const takesMoneyAlone = ({ retailHasFR }: Pick<ApplicationContext, 'retailHasFR'>) =>
  !(Settings.get.rules.hasFiscalModule && retailHasFR());

/** The tax system of money that no product names one for: the store's own, where the fiscal register knows it. */
export function ownTaxation({
  localSettings,
  remoteSettings,
}: Pick<ApplicationContext, 'localSettings' | 'remoteSettings'>) {
  const { defaultTaxSystem } = remoteSettings.deviceSettings;
  const isRegistered = defaultTaxSystem && localSettings.fr?.taxSystems?.includes(defaultTaxSystem);
  return isRegistered ? FISCAL_TAXATION_TYPES[defaultTaxSystem] : undefined;
}

/** The place of the next operation; nothing before the first shift. */
export function nextPlace(
  { shift, figures, lastNumber }: ShiftManager['store']['state'],
  ac: Pick<ApplicationContext, 'localSettings' | 'retailHasFR' | 'isVatPayer'>,
): Place | undefined {
  if (!shift) return undefined;
  // After the clock was set back the newest operations aren't the ones with the highest number: count them, too.
  const count = Object.keys(DEALS).reduce((sum, kind) => sum + figures[kind as DealKind].count, 0);
  return {
    shiftId: shift.id,
    name: `${shift.number}-${Math.max(count, lastNumber) + 1}`,
    seller: {
      payerVat: ac.isVatPayer(),
      vatRates: Settings.get.rules.vatRates,
      sendNameAndInn: ac.localSettings.fr?.sendNameAndInn ?? false,
    },
    hasRegister: ac.retailHasFR(),
  };
}
