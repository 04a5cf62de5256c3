/*
 * Shows and changes the settings of this workplace: two switches, the paper size and the printer.
 * On mount, load gathers the printers and the saved settings into a store made for this form. From
 * then on each change goes to the store first, for the screen, and then to the settings manager,
 * which saves it. A failed save is reported in an alert, while the form keeps showing the new
 * value.
 */
import { useEffect, useState } from 'react';
import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Flex, Notification } from '#ui-kit/index.ts';
import { SettingsView, SizeCheckSelect } from '#ui-kit/widgets/settings/index.ts';
import { SwitchWithDescription } from '#ui-kit/widgets/small/index.ts';
import { getAllPrinterNames, printHtml } from '../../sale/printing/index.ts';
import { type AppOption, AppSettingsStore } from './AppSettingsStore.ts';
import { applicationSettingsTxt } from './texts.ts';

/**
 * Pairs the key of a setting with the name used in its text keys and data attribute; a further
 * switch needs a row here, its texts and a key in AppOption.
 */
const OPTIONS = [
  ['enabledAdditionalPayment', 'additional-payment'],
  ['fastQuantityInput', 'fast-quantity'],
] as const satisfies [AppOption, string][];

const tellFailure = (failure: unknown) => showAlert({ content: wordsForCashier(failure) });
const tellUnsaved = (failure: unknown) =>
  showAlert({
    content: applicationSettingsTxt('application-settings.not-saved', { reason: wordsForCashier(failure) }),
  });

/** Each change is saved at once. */
export function ApplicationSettingsForm() {
  // The initializer function makes one store for the life of the form, not one for each render.
  const [store] = useState(() => new AppSettingsStore());
  const [isLoaded, setLoaded] = useState(false);
  const state = useSelector(store, (settings) => settings);
  // The application context must be set before this form is rendered; the assertion does not check
  // it.
  const { settingsManager } = applicationContextService.ac!;

  async function load() {
    // A failure to list the printers is told but does not stop the loading: with an empty list the
    // other settings still appear, along with the notice and the retry button.
    const printerNames = await getAllPrinterNames().catch((failure: unknown) => {
      tellFailure(failure);
      return [];
    });
    const { enabledAdditionalPayment, fastQuantityInput, sizePrintPaper } = settingsManager.loadLocalSettings();
    // The retry comes through here as well and overwrites the form with what is saved.
    store.syncState({
      enabledAdditionalPayment,
      fastQuantityInput,
      selectedSizePaper: sizePrintPaper ?? 'big-size',
      selectedPrinter: settingsManager.getPrinterName() ?? '',
      printerNames,
    });
    // Set after the store is filled, so the switches are never drawn with the placeholder values.
    // A retry leaves it true, and the form stays on screen meanwhile.
    setLoaded(true);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => void load(), []);

  // The order matters: the store is toggled first, and its new value is then read for saving. With
  // fastQuantityInput false, the call saves { fastQuantityInput: true }. The rendered state would
  // still hold the old value here.
  function toggle(option: AppOption) {
    store.toggleState(option);
    settingsManager.updateAppOptions({ [option]: store.state[option] }).catch(tellUnsaved);
  }
  // Until the first load ends only the titled frame is shown, which keeps the user from changing
  // values not yet read.
  if (!isLoaded) return <SettingsView title={applicationSettingsTxt('application-settings.title')} />;
  return (
    <SettingsView title={applicationSettingsTxt('application-settings.title')}>
      {OPTIONS.map(([option, name]) => (
        <SwitchWithDescription
          key={option}
          dataAttr={name}
          checked={state[option]}
          handle={() => toggle(option)}
          label={applicationSettingsTxt(`application-settings.${name}-label`)}
          description={applicationSettingsTxt(`application-settings.${name}-description`)}
        />
      ))}
      <SizeCheckSelect
        size={state.selectedSizePaper}
        printer={state.selectedPrinter}
        printerNames={state.printerNames}
        onSizeChange={(size) => {
          store.changeSizePaper(size);
          settingsManager.updateSizePrintPaper(size).catch(tellUnsaved);
        }}
        onPrinterChange={(printer) => {
          // The choice shows at once, without waiting for the save.
          store.changePrinterName(printer);
          settingsManager.updatePrinterName(printer).catch(tellUnsaved);
        }}
        printHtml={(...page) => printHtml(...page).catch(tellFailure)}
      />
      {state.printerNames.length === 0 && (
        <Flex direction="column" gap={16} alignItems="flex-start" mt={16}>
          <Notification type="notice">{applicationSettingsTxt('application-settings.no-printers')}</Notification>
          <Button view="secondary" tabIndex={0} onClick={() => void load()}>
            {applicationSettingsTxt('application-settings.retry-button')}
          </Button>
        </Flex>
      )}
    </SettingsView>
  );
}
