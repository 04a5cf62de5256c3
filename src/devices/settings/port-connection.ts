import { createEffect, createEvent, createStore, sample } from 'effector';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { serialPortsBusClient } from '#shared/page/bus-clients.ts';
import { showAlert } from '#ui-kit/index.ts';

type Device<Settings> = {
  getSettings: () => Promise<Settings | null | undefined>;
  record: (settings: Settings) => Promise<unknown>;
  /** Ends the connection, or the search for one; also forgets the device, if told so. */
  close: (isForgotten: boolean) => Promise<unknown>;
};

/** Looks for the device; answers nothing when another wish has overtaken the search. */
type Search<Settings> = () => Promise<Settings | null | undefined>;

/**
 * How a cashier connects a device at a serial port: a window with steps, of which one asks for the port and "SEARCHING"
 * waits. Of a search that he gives up nothing is kept.
 */
export function createPortConnection<Settings extends object, Step extends string>(
  device: Device<Settings>,
  firstStep: Step | 'CONNECT',
) {
  type AnyStep = Step | 'CONNECT' | 'SEARCHING';
  const setNextStep = createEvent<AnyStep>();
  const resetStep = createEvent();
  const setModalOpen = createEvent<boolean>();
  const search = createEvent<Search<Settings>>();
  const giveUp = createEvent();
  const loadSettings = createEvent();
  const getPortList = createEvent();
  const disconnect = createEvent();
  const opened = setModalOpen.filter({ fn: Boolean });

  const $search = createStore<Search<Settings> | null>(null)
    .on(search, (_, find) => find)
    .reset(giveUp);
  const searchFx = createEffect(async (find: Search<Settings>) => {
    const isCurrent = () => $search.getState() === find;
    const found = await find();
    if (!found || !isCurrent()) return null;
    await device.record(found);
    if (isCurrent()) return found;
    // Given up while it was being written down.
    await device.close(true);
    return null;
  });
  const isLast = ({ params }: { params: Search<Settings> }) => params === $search.getState();
  const ended = searchFx.done.filter({ fn: isLast });
  const failed = searchFx.fail.filter({ fn: isLast });
  const loadSettingsFx = createEffect(async () => (await device.getSettings()) ?? null);
  const getPortListFx = createEffect(async () => (await serialPortsBusClient.getCOMPortList()).flatMap(Object.keys));
  const disconnectFx = createEffect(() => device.close(true));

  const $isModalOpen = createStore(false)
    .on(setModalOpen, (_, isOpen) => isOpen)
    .reset(giveUp);
  const $step = createStore<AnyStep>(firstStep)
    .on(setNextStep, (_, step) => step)
    .reset(resetStep, opened);
  const $error = createStore<Error | null>(null)
    .on(failed, (_, { error }) => error)
    .reset(search, opened);
  const $settings = createStore<Settings | null>(null)
    .on(ended, (_, { result }) => result)
    .on(loadSettingsFx.doneData, (_, settings) => settings)
    .reset(search, disconnectFx.done);
  const $isInitialized = createStore(false).on(loadSettingsFx.finally, () => true);
  // Apart from the other: a list that fails late ends no search.
  const $portListError = createStore<Error | null>(null)
    .on(getPortListFx.failData, (_, error) => error)
    .reset(getPortListFx.done);
  const $portListMapped = createStore<string[]>([]).on(getPortListFx.doneData, (_, ports) => ports);

  sample({ clock: search, target: searchFx });
  sample({ clock: loadSettings, target: loadSettingsFx });
  sample({ clock: getPortList, target: getPortListFx });
  sample({ clock: disconnect, target: disconnectFx });
  // No error leads back from a search that was overtaken.
  sample({ clock: ended.filter({ fn: ({ result }) => !result }), fn: () => 'CONNECT' as const, target: setNextStep });
  giveUp.watch(() => {
    if (searchFx.pending.getState()) runInBackground(device.close(false), 'Поиск устройства не остановлен');
  });
  disconnectFx.failData.watch((failure) => void showAlert({ content: wordsForCashier(failure) }));

  return {
    $isModalOpen,
    $step,
    $error,
    $settings,
    /** Whether a device is connected is known. */
    $isInitialized,
    $portListMapped,
    $portListError,
    setNextStep,
    resetStep,
    setModalOpen,
    /** The cashier closes the window. */
    giveUp,
    search,
    loadSettings,
    getPortList,
    disconnect,
  };
}
