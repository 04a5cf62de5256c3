import { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
import { scalesBusClient } from '#devices/scales/page/client.ts';
import type { PaymentProgress } from '#payments/model/contract.ts';
import {
  isRefusal,
  PINPAD_QUESTIONS,
  type PinpadConnection,
  type PinpadOperationResult,
  type PinpadQuestion,
  type PinpadRecord,
} from '#payments/terminals/contract.ts';
import { pinpads } from '#payments/terminals/page/pinpads.ts';
import { vendorOf } from '#payments/terminals/page/vendors.ts';
import type { SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { delay } from '#shared/utils/retry.ts';
import type { Journal } from '../journal/journal.ts';
import { type HeardTotals, knowSlip } from '../journal/notices.ts';
import { asksTerminal, type Sale } from '../journal/sale.ts';
import type { SettingsManager } from '../session/settings-manager.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { createLeftMoves } from './left-moves.ts';
import { refuseWhilePaying } from './refuse-while-paying.ts';
import {
  areTotalsShared,
  beginComparison,
  keepLastSlip,
  lastSlipOfOthers,
  noteTerminalUser,
} from './terminal-users.ts';
import type { TillEdges } from './till.ts';

/** In milliseconds. A terminal whose comparison is silent for longer is asked for a payment all the same. */
const LONGEST_COMPARISON = 30_000;

export type TillDevices = ReturnType<typeof createTillDevices>;

const unlessGivenUp = <T>(signal: AbortSignal, call: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    call.then(
      (answer) => signal.aborted || resolve(answer),
      (failure) => signal.aborted || reject(failure),
    );
  });

/** What stands around the till, connected by the records that this workstation keeps. */
export function createTillDevices(
  settings: Pick<SettingsManager, 'loadLocalSettings' | 'updatePinpad'>,
  journal: Pick<Journal, 'openSales' | 'commit'>,
  hasRegister: () => boolean,
) {
  /** A terminal that compares its totals or prints a report takes no card. */
  let busy: Promise<unknown> | undefined;
  function untilFree<Answer>(work: Promise<Answer>): Promise<Answer> {
    const run = work.finally(() => {
      if (busy === run) busy = undefined;
    });
    busy = run;
    return run;
  }

  const leftMoves = createLeftMoves();

  /** The id of another account's slip, once the journal has it. */
  let knownSlip: string | undefined;

  const getPinpad = () => settings.loadLocalSettings().pinpad as PinpadRecord | undefined;
  // Outside drivers ask the terminal what it was told to charge.
  if (testEnv.IS_UI_TEST) {
    Object.assign(globalThis, { PinpadProvider: { getInstance: () => pinpads.driverOf(getPinpad()) } });
  }

  /** A demonstration brings devices of its own; what the workstation has chosen stays. */
  async function takeSamples() {
    const { pinpad, scales } = Settings.get.settingsObject.sampleDevices ?? {};
    if (pinpad && !settings.loadLocalSettings().pinpad) await settings.updatePinpad(pinpad);
    if (scales && !(await scalesBusClient.checkScales())) await scalesBusClient.recordScalesSettings(scales);
  }

  return {
    async connect() {
      pinpads.recall(getPinpad());
      await takeSamples();
      runInBackground(scalesBusClient.reconnectScales(), 'Весы не подключены');
      runInBackground(qrDisplayBusClient.reconnectQrDisplay(), 'Дисплей QR-кодов не подключён');
    },

    /** Finds the terminal of a maker; only one that answers is kept. A search that was given up reports nothing. */
    async connectPinpad(search: { vendor?: string; bank: string; connection?: PinpadConnection }, signal: AbortSignal) {
      const { vendor = '', bank, connection } = search;
      const provider = pinpads.providers[vendor];
      if (!provider) return undefined;
      const { pinpadDevice: device } = await unlessGivenUp(signal, provider.connect(connection));
      const { filename } = provider;
      const record: PinpadRecord = { filename, vendor, bank, connection, device, kept: provider.kept?.() };
      await settings.updatePinpad(record);
      return device;
    },

    async disconnectPinpad() {
      refuseWhilePaying();
      // Whether a payment at this terminal waits for its end: no other terminal could tell what became of its money, nor
      // give it back.
      const isAwaited = ({ payments }: Sale) => payments.some(({ way }) => asksTerminal(way));
      if ((await journal.openSales()).some(isAwaited)) throw new Error(saleTxt('sale.finish-before-disconnect'));
      const pinpad = getPinpad();
      await settings.updatePinpad(undefined);
      pinpads.forget(pinpad);
    },

    /** The payment terminal as a sale knows it; nothing while none is connected. */
    getTerminal(): TillEdges['terminal'] | undefined {
      const pinpad = getPinpad();
      const terminal = pinpads.saleTerminalOf(pinpad);
      if (!terminal) return undefined;
      const answersAtOnce = vendorOf(pinpad?.filename)?.answersAtOnce === true;
      const next = saleTxt(answersAtOnce ? 'sale.at-kaspi' : 'sale.at-terminal');
      const first = answersAtOnce ? saleTxt('sale.reaching-terminal') : next;
      return (report) => {
        const follow =
          (step: SaleTerminal['move'], text?: string, atFirst = text): SaleTerminal['move'] =>
          async (request) => {
            const ofReturn = request.direction === 'take' ? '' : '-return';
            const sum = priceInText(request.sum);
            const waiting = saleTxt(`sale.card-awaited${ofReturn}`, { sum });
            // There the payment may still wait for the customer.
            const findingOut = answersAtOnce ? waiting : saleTxt(`sale.finding-out${ofReturn}`, { sum });
            if (busy) {
              report({ text: saleTxt('sale.terminal-busy') });
              await Promise.race([busy.catch(() => {}), delay(LONGEST_COMPARISON)]);
            }
            let progress: PaymentProgress = { text: atFirst ?? findingOut };
            const tell = (news: Partial<PaymentProgress>) => {
              progress = { ...progress, ...news };
              report(progress);
            };
            tell({});
            const coming = step(request, (isSilent, isCardAwaited) =>
              tell({ text: isSilent ? saleTxt('sale.terminal-silent') : (text ?? waiting), isCardAwaited }),
            );
            const answer = await leftMoves.unlessLeft(request.id, coming, (cancel) =>
              tell({ cancel, cancelText: saleTxt('sale.leave-terminal') }),
            );
            const isByHand = answer.kind === 'unknown' && answer.isByHand;
            const unsettled = isByHand ? answer.advice : findingOut;
            report({
              text: answer.kind === 'moved' ? saleTxt(hasRegister() ? 'sale.printing' : 'sale.recording') : unsettled,
            });
            return answer;
          };
        const move = follow(
          async (request, onSilence) => {
            const answer = await terminal.move(request, onSilence);
            const slip = answer.kind === 'moved' && answer.slip.receiptData;
            if (slip) keepLastSlip({ id: request.id, at: Date.now(), slip });
            if (answer.kind === 'moved') leftMoves.end(request.id);
            return answer;
          },
          next,
          first,
        );
        const ask = follow(terminal.ask);
        return {
          move(request) {
            noteTerminalUser();
            return move(request);
          },
          async ask(request) {
            const others = lastSlipOfOthers();
            if (others && others.id !== knownSlip) await journal.commit(...knowSlip(others));
            knownSlip = others?.id;
            const known = leftMoves.find(request.id);
            if (known && known.kind !== 'unknown') return known;
            const answer = await ask(request);
            if (!known || answer.kind !== 'unknown') return answer;
            // By now the request may have ended that the terminal still held; else its last slip may tell more.
            const ended = leftMoves.find(request.id);
            if (ended?.kind === 'moved') return { ...ended, awaitedAt: answer.awaitedAt };
            return ended?.kind === 'refused' ? ended : { ...answer, isLeft: true };
          },
        };
      };
    },

    /**
     * Compares the terminal's totals with the bank's, at the end of a shift; answers the slip that tells of it. `isShared`:
     * another account or store of this workstation has taken cards, too.
     */
    async reconcile(): Promise<HeardTotals> {
      const pinpad = getPinpad();
      const at = Date.now();
      // An account without a terminal compares no totals, and so ends none of the others.
      if (!pinpad) return { isShared: false, at, before: 0 };
      const before = beginComparison(at);
      const slip = await untilFree(pinpads.reconcile(pinpad)).catch((failure: unknown) => {
        if (isRefusal(failure)) beginComparison(before);
        throw failure;
      });
      return { slip, isShared: areTotalsShared(), at, before };
    },

    /** What the connected terminal can be asked beside a sale. */
    getPinpadQuestions(): readonly PinpadQuestion[] {
      const driver = pinpads.driverOf(getPinpad());
      return PINPAD_QUESTIONS.filter((question) => driver?.[question]);
    },
    async askPinpad(question: PinpadQuestion): Promise<PinpadOperationResult | undefined> {
      refuseWhilePaying();
      return untilFree(pinpads.driverOf(getPinpad())?.[question]?.() ?? Promise.resolve(undefined));
    },

    /** Before the database closes: the devices' records lie in it. */
    close: () => Promise.allSettled([scalesBusClient.closeConnect(false), qrDisplayBusClient.closeConnect(false)]),
  };
}
