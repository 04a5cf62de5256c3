/*
 * Two switches that show whether fiscal and non-fiscal receipts print by themselves, under a note
 * on where this is changed.
 */
import { Flex } from '../../flex/index.ts';
import { Switch } from '../../switch/index.ts';
import { Text } from '../../text/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/**
 * A flag left out shows as off. Both switches are disabled and take no handler, so nothing here
 * can change the values.
 */
type Props = { autoPrintFiscal?: boolean; autoPrintNonFiscal?: boolean };

/** Shows what is changed in the service alone. */
export function SettingsAutoPrint({ autoPrintFiscal = false, autoPrintNonFiscal = false }: Props) {
  return (
    <Flex direction="column" gap={16}>
      <Text variant="caption-s">{uikitTxt('settings-auto-print.web-app-only-settings-note')}</Text>
      <Switch disabled checked={autoPrintFiscal}>
        {uikitTxt('settings-auto-print.auto-print-fiscal-operations')}
      </Switch>
      <Switch disabled checked={autoPrintNonFiscal}>
        {uikitTxt('settings-auto-print.non-fiscal-receipt-auto-print-switch-label')}
      </Switch>
    </Flex>
  );
}
