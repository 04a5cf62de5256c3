import { useRef, useState } from 'react';
import type { EarlyEntry } from '#payments/content/index.ts';
import { dueOf, type Receipt } from '#receipt/receipts.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { questionStore } from '../../ask-cashier.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { serviceWait } from '../../desk/service-wait.ts';
import { loadLaterViews } from '../../Later.tsx';
import { tryForCashier } from '../../tell-cashier.ts';
import type { PageProps } from '../page-props.ts';
import { offerRegister } from './offer-register.ts';

/** What the cashier has before his eyes when he presses Enter. */
const sightOf = (receipt: Receipt) =>
  [dueOf(receipt), ...receipt.positions.map(({ id, quantity }) => `${id} ${quantity}`)].join();

/** An Enter that was pressed before a change was meant for another sum, or other goods. */
function forgetAtChange({ receipt }: SaleDesk, entry: EarlyEntry): () => void {
  let seen = sightOf(receipt.getState());
  return receipt.subscribe(() => {
    const now = sightOf(receipt.getState());
    if (now !== seen) Object.assign(entry, { enteredAt: undefined, isOutdated: true });
    seen = now;
  });
}

type Options = Pick<PageProps, 'workstation' | 'openPage'> & { desk: SaleDesk };

/** The way from the receipt to its payment, which can take a while: until then the cashier may call it off. */
export function useOpening({ workstation, desk, openPage }: Options) {
  const { context } = workstation;
  const wanted = useRef<EarlyEntry>(undefined);
  const [isOpening, setOpening] = useState(false);
  const [early, setEarly] = useState<EarlyEntry>();

  function end() {
    wanted.current = undefined;
    setOpening(false);
  }

  async function openPayment(isAsked = false) {
    const entry: EarlyEntry = { text: '', steps: 0, isAsked };
    const isWanted = () => wanted.current === entry;
    wanted.current = entry;
    setEarly(entry);
    setOpening(true);
    const stopWatching = forgetAtChange(desk, entry);
    await tryForCashier(async () => {
      // A product that comes after the sum was named would close the payment again.
      await desk.readyToPay();
      if (!isWanted() || desk.receipt.getState().positions.length === 0) return;
      const lacksRegister = () => context.retailHasFR() && !context.localSettings.fr;
      // At the start it may still be connecting. Without one, what is left open can't be finished either.
      if (lacksRegister()) {
        await workstation.recover().catch((failure: unknown) => {
          // Nobody chooses the fiscal module: its own words tell what it lacks.
          if (Settings.get.rules.hasFiscalModule) throw failure;
        });
      }
      if (lacksRegister()) return await offerRegister(openPage);
      // What an earlier sale has left open comes first.
      await workstation.recover();
      // What the cashier reads now may be about these very goods: he asks for the payment again if he still wants it.
      if (questionStore.state.asked.length > 0) return;
      // Until it can be drawn, its keys are kept for it.
      await loadLaterViews();
      if (isWanted()) await desk.checkout.open(isWanted);
    });
    stopWatching();
    if (isWanted()) end();
  }

  return {
    isOpening,
    /** What was typed for the payment before it was there. */
    early,
    openPayment,
    callOff() {
      if (!wanted.current) return;
      end();
      // The receipt can be changed again at once.
      serviceWait.state.leave?.();
    },
  };
}
