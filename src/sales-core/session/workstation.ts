import { ServicePath } from '#api/contract.ts';
import { SENDING_LIMIT } from '#api/offline-queue.ts';
import { analyticsClient, onlineStatusService, syncBusClient } from '#api/page/clients.ts';
import { httpClient } from '#api/page/http-client.ts';
import type { SavedSignIn } from '#api/saved-sign-in.ts';
import { followConnections } from '#fiscal/page/connection.ts';
import { chestnyZnak, watchMarkingServices } from '#marking/page/checks.ts';
import { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import { $stage, closePayment, forgetChange } from '#payments/model/payment.ts';
import type { ReceiptManagers } from '#receipt/host.ts';
import { counterpartySlice } from '#screens/documents/advance/index.ts';
import { receiptSelectors } from '#screens/sale/receipt-editor/state/receipt-state.ts';
import { selectPage } from '#screens/shell/menu/index.ts';
import { createApplicationContext, type RemoteSettings } from '#shared/domain/context.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { updateLocalSettings } from '#shared/page/store/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { within } from '#shared/utils/within.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { showAlert } from '#ui-kit/index.ts';
import { askCashier, askSum } from '../ask-cashier.ts';
import { assortmentManager } from '../desk/assortment-manager.ts';
import { createCounterpartyManager } from '../desk/counterparty-manager.ts';
import { createDeferredReceiptManager } from '../desk/deferred-receipt-manager.ts';
import { askService, createDemandManager } from '../desk/demand-manager.ts';
import { createDiscountManager } from '../desk/discount-manager.ts';
import { explainOwnReturns } from '../desk/own-returns.ts';
import { createSaleDesk, type SaleDesk } from '../desk/sale-desk.ts';
import { createDocumentSender, type ToldRefusal } from '../journal/document-sender.ts';
import { createJournal } from '../journal/journal.ts';
import { connectedAgain, leaveToTotals, tellOfLeftShift } from '../journal/notices.ts';
import { isRunning } from '../journal/shifts.ts';
import { LONGEST_READING, tellFailure } from '../tell-cashier.ts';
import { coreTxt } from '../texts/core-txt.ts';
import type { Intake } from '../till/intake.ts';
import { createIntakes } from '../till/intakes.ts';
import { canPrint } from '../till/place.ts';
import { createFrDriverManager } from '../till/register/fr-driver-manager.ts';
import { offerToClose } from '../till/shift/close-shift.ts';
import { createShiftManager } from '../till/shift/shift-manager.ts';
import { createTillDevices } from '../till/till-devices.ts';
import { createCashierManager } from './cashier-manager.ts';
import { openDatabase } from './open-database.ts';
import { createPosApi } from './pos-api.ts';
import { loadRemoteSettings } from './remote-settings.ts';
import { createSettingsManager } from './settings-manager.ts';
import { createSynchronisation } from './synchronisation.ts';
import { createVersionNotificationManager } from './version-notifications.ts';

/** How long a sign-out waits for the documents that leave with it. */
const LAST_SENDING = 5000;
/** How long a search, or a sale on credit, waits for documents that may change its answer. */
const SEARCH_SENDING = 2000;

/** So many receipts are named; the history shows all. */
const MOST_NAMED = 5;

const isBuyer = ({ type }: ToldRefusal) => type === ServicePath.counterparties;

function explainRefused(refused: readonly ToldRefusal[]): string {
  const buyers = refused.filter(isBuyer).slice(0, MOST_NAMED);
  const texts = buyers.map(({ name, reason }) =>
    coreTxt('buyer.refused', { name, reason: reason ? ` («${reason}»)` : '' }),
  );
  const documents = refused.filter((document) => !isBuyer(document));
  if (documents.length > 0) texts.push(explainDocuments(documents));
  return texts.join(' ');
}

function explainDocuments(documents: readonly ToldRefusal[]): string {
  const named = documents.flatMap(({ name }) => (name ? [`№\u00a0${name}`] : [])).slice(0, MOST_NAMED);
  return coreTxt('documents.refused', {
    count: documents.length,
    named: named.length > 0 ? `: ${named.join(', ')}` : '',
    others: named.length > 0 ? documents.length - named.length : 0,
  });
}

export type Workstation = Awaited<ReturnType<typeof openWorkstation>>;

/** Everything that belongs to one sign-in. `signal` ends it; `isKnown` tells that it has worked here before. */
export async function openWorkstation(signIn: SavedSignIn, signal: AbortSignal, isKnown: boolean) {
  await openDatabase(signIn, isKnown);
  const settingsManager = await createSettingsManager();
  const applyRemoteSettings = (record: RemoteSettings) =>
    settingsManager.updateRemoteSettings(record, chestnyZnak.configurePioTClient);
  const [cashierManager, deferredReceiptManager, discountManager] = await Promise.all([
    createCashierManager(() => settingsManager.loadRemoteSettings().mainCashierId),
    createDeferredReceiptManager(),
    createDiscountManager(),
  ]);
  const frDriverManager = createFrDriverManager(settingsManager, async (before, now) => {
    const { shift } = shiftManager.store.state;
    const leftShiftId = shift?.leftShiftId ?? (isRunning(shift) ? shift.id : undefined);
    // Reads what the next statement answers; the settings page doesn't wait for it, but each sale does.
    if (now !== undefined) {
      runInBackground(shiftManager.changeRegister(findLeftShift(now)), 'Смена другой ККТ не приведена в порядок');
    }
    await journal.commit(connectedAgain(now), ...(before && leftShiftId ? [tellOfLeftShift(before, leftShiftId)] : []));
  });
  async function findLeftShift(serial: string) {
    const shiftsLeft = (await journal.notices()).filter((notice) => notice.kind === 'shift-left');
    return shiftsLeft.find(({ register }) => register === serial)?.leftShiftId;
  }
  const journal = createJournal(dbBusClient, deferredReceiptManager.giveToSale);
  const tillDevices = createTillDevices(settingsManager, journal, () => context.retailHasFR());
  let refused: ReturnType<typeof showAlert> | undefined;
  const documents = createDocumentSender({
    database: dbBusClient,
    habit: { isKnown: settingsManager.areDocumentsNamed, keep: settingsManager.updateDocumentsNamed },
    post: (path, body, signal) => httpClient.fetch({ method: 'POST', path, body }, { signal, limit: SENDING_LIMIT }),
    isThere: () =>
      onlineStatusService.ask(signal).then(
        () => true,
        () => false,
      ),
    signal,
    onAuthExpired,
    onRefused(documents) {
      // They are refused again and again; a second notice would only cover the page.
      void refused?.close();
      refused = documents.length > 0 ? showAlert({ type: 'error', content: explainRefused(documents) }) : undefined;
    },
  });
  const sendDocuments = () => runInBackground(documents.send(), 'Документы не отправлены');
  const deliver = (limit: number) =>
    within(limit, documents.send()).catch((failure) => logger.error('Отправлено не всё', failure));
  const deliverSoon = () => deliver(SEARCH_SENDING);

  journal.onCommit(sendDocuments);
  const posApi = createPosApi(journal);
  const demandManager = createDemandManager({ ask: askService, loadSpender: posApi.loadSpender });
  const counterpartyManager = await createCounterpartyManager({
    journal,
    deliver: deliverSoon,
    getDiscount: discountManager.percentOf,
    askCashier,
  });

  const shiftManager = await createShiftManager({
    journal,
    register: { send: frDriverManager.send, isNeeded: () => context.retailHasFR() },
    // Who stands in the status line answers for the drawer.
    getCashier: () => desk?.receipt.getState().cashier ?? cashierManager.mainOrFirstCashier(),
    askCashier,
    askSum,
    tellFailure,
    tell(content, isToDo) {
      const { close } = showAlert({ type: 'info', content, duration: isToDo ? undefined : LONGEST_READING });
      return () => void close();
    },
    async reconcile() {
      const totals = await tillDevices.reconcile();
      const { slip } = totals;
      // The totals are compared, whatever becomes of the paper.
      if (slip && canPrint(context)) {
        runInBackground(frDriverManager.send('slip', { str: slip }), 'Итоги сверки не напечатаны');
      }
      // Totals that the journal hasn't heard of are still to be compared.
      await journal.commit(...leaveToTotals(totals));
      runInBackground(getDesk().checkout.showTotals(), 'Кассир не спрошен об итогах терминала');
    },
    onDrawer: settingsManager.updateCashInStore,
    removeDeferred: deferredReceiptManager.removeAll,
    async onClosed() {
      // The next customer comes on another day.
      if ($stage.getState().kind === 'thanks') closePayment();
      forgetChange();
      await deferredReceiptManager.reload();
      runInBackground(getDesk().checkout.showNotices(), 'Сообщения кассиру не показаны');
      // Whoever counts the day compares it with the service's.
      runInBackground(documents.tellOfRefused(), 'О непринятых документах не сказано');
    },
  });

  async function receive(intake: Intake) {
    await recover();
    await getDesk().checkout.receive(intake);
  }

  const registerCheck = createRegisterCheck(frDriverManager.send, () => ({
    name: formatCashierName(cashierManager.mainOrFirstCashier()),
  }));
  const createValidationQueue = (): ValidationQueue =>
    new ValidationQueue({
      ...registerCheck.collaborators,
      // A store that sells without a register would ask for half a minute, and the customer would wait.
      startValidation: async (...code) =>
        context.retailHasFR() ? registerCheck.collaborators.startValidation(...code) : { status: 'UNKNOWN' },
      ensureShift: () => shiftManager.ready(true),
      getMarksChecker: () => explainOwnReturns(chestnyZnak.getPioTClient(), journal),
      checkSendMarksToChestnyZnak: isMarkingEnabled,
      config: { getCheckMinPriceTypes: () => ['NCP', 'OTP'] },
      settings: Settings.get,
      getProductByMark: (mark) => receiptSelectors.getProductByMark(appStore.getState(), mark),
      analytics: analyticsClient,
    });
  /** Apart from the sale's: a keg's check ends with an empty queue. */
  const kegValidationQueue = createValidationQueue();
  const saleValidationQueue = createValidationQueue();

  const context = createApplicationContext<ReceiptManagers>({
    authUid: signIn.uid,
    settingsManager,
    deferredReceiptManager,
    validationQueue: saleValidationQueue,
    frDriverManager,
    discountManager,
    demandManagerCloud: demandManager,
    demandManagerRegular: demandManager,
    posApi,
    cashierManager,
    shiftManager,
    assortmentManager,
    versionNotificationManager: createVersionNotificationManager(),
    counterpartyManagerRegular: counterpartyManager,
    ...createIntakes({
      storeId: signIn.store.id,
      getDepositor: () => counterpartySlice.selectors.selectedCounterparty(appStore.getState())?.id,
      receive,
    }),
  });

  applicationContextService.updateApplicationContext(context);
  watchMarkingServices();
  await applyRemoteSettings(settingsManager.loadRemoteSettings() ?? (await loadRemoteSettings(signal)));
  updateLocalSettings(settingsManager.loadLocalSettings());
  runInBackground(tillDevices.connect(), 'Устройства у кассы не подключены');

  const synchronise = createSynchronisation({
    ...{ signal, sendDocuments: documents.send, settingsManager, onAuthExpired },
    loadSettings: async () => applyRemoteSettings(await loadRemoteSettings(signal)),
    async takeUp() {
      await Promise.all([cashierManager.reload(), discountManager.reload(), counterpartyManager.reload()]);
      await desk?.checkCashier();
    },
  });

  /** Finishes what was open when the program ended: to be awaited before each new sale. */
  async function recover() {
    // A register that was out of reach is asked again by the next sale.
    recovering ??= recoverAll().catch((failure: unknown) => {
      recovering = undefined;
      throw failure;
    });
    await recovering;
    // Cash whose answer was lost since then: after a sale the register's drawer no longer tells whether it was booked.
    await shiftManager.settle();
  }

  let recovering: Promise<void> | undefined;
  let forgetOpen = () => {};
  async function recoverAll() {
    // A register that hangs holds all this up.
    forgetOpen();
    forgetOpen = await getDesk().checkout.tellOfOpen();
    await frDriverManager.reconnect();
    await shiftManager.settle();
    forgetOpen();
    runInBackground(shiftManager.countDrawer(), 'ККТ не сказала, сколько денег в ящике');
    await getDesk().checkout.recover();
    // What was sold then waits no more.
    await deferredReceiptManager.reload();
    followCodes();
    shiftManager.findOld();
    const closing = { getDesk, journal, recover, shiftManager, showReceipt: () => selectPage('DemandPage') };
    runInBackground(offerToClose(closing), 'Закрытие смены не закончено');
  }

  function onAuthExpired() {
    runInBackground(settingsManager.updateAuthTokenExpired(true), 'Настройки не сохранены');
  }

  let desk: SaleDesk | undefined;
  /** The receipt begins with a cashier, whom the first synchronisation brings. */
  const getDesk = () => (desk ??= openDesk());

  function openDesk(): SaleDesk {
    const uid = settingsManager.getCashierUid();
    const isChosen = uid !== undefined && context.remoteSettings.uiControl?.controlCashierChoice;
    const cashier = isChosen ? cashierManager.selectByUid(uid) : undefined;
    const opened = createSaleDesk({
      ...{ journal, context, frDriverManager, shiftManager, tillDevices, deferredReceiptManager },
      ...{ cashier, counterpartyManager, deliver: deliverSoon },
    });
    const { getState, subscribe } = opened.receipt;
    // After a power cut he is still there, and signs what comes next.
    subscribe(() => {
      const { uid } = getState().cashier;
      if (uid === settingsManager.getCashierUid()) return;
      runInBackground(settingsManager.updateCashierUid(uid), 'Кассир у кассы не записан');
    });
    return opened;
  }

  /** Nobody waits for what the service knows of them. */
  const followCodes = () => desk && runInBackground(desk.checkout.followCodes(), 'Открытые QR-коды не проверены');

  // Last: a way in that fails before leaves nothing that runs on.
  signal.addEventListener('abort', shiftManager.watchAge());
  const stopFollowing = followConnections(() => {
    if (desk) runInBackground(desk.checkout.askForLeftReceipts(), 'ККТ не сказала, вышел ли на ней прежний чек');
    registerCheck.beginAnew();
    for (const queue of [saleValidationQueue, kegValidationQueue]) queue.checkInRegisterAgain();
  });
  signal.addEventListener('abort', stopFollowing);

  return {
    signIn,
    context,
    getDesk,
    settingsManager,
    journal,
    cashierManager,
    counterpartyManager,
    deferredReceiptManager,
    frDriverManager,
    shiftManager,
    tillDevices,
    kegValidationQueue,
    onAuthExpired,
    /** The service answers: it gets what waits for it, and tells what has become of open QR codes. */
    catchUp() {
      sendDocuments();
      followCodes();
      desk?.catchUp();
    },
    /** Sends what waits once more; answers how much is left. */
    async countUnsent(): Promise<number> {
      await deliver(LAST_SENDING);
      return documents.count();
    },

    synchronise,
    recover,

    /** After this nothing of the sign-in runs any more, and the database may close. */
    async close() {
      forgetOpen();
      await syncBusClient.stop();
      await documents.settled();
      await Promise.all([context.validationQueue.clean(), kegValidationQueue.clean()]);
      await Promise.all([tillDevices.close(), frDriverManager.disconnect()]);
      cashierManager.close();
      await settingsManager.updateCashierUid(undefined);
    },
  };
}
