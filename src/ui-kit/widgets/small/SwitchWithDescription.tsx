/*
 * Puts a labelled switch above an indented explanation and keeps no state: `checked` comes from
 * the caller, and a press only reports through `handle`.
 */
import { Box } from '../../legacy/styles/index.ts';
import { Switch } from '../../switch/index.ts';
import { SettingsDescription } from './SettingsDescription.tsx';

type Props = {
  dataAttr: string;
  checked?: boolean;
  handle: (checked: boolean) => void;
  label?: string;
  description?: string;
  descriptionDataAttr?: string;
};

export function SwitchWithDescription(props: Props) {
  // Without `checked` the switch is shown off. `descriptionDataAttr` may stay undefined, since
  // `SettingsDescription` then falls back to its own default.
  const { dataAttr, checked = false, handle, label = '', description = '', descriptionDataAttr } = props;
  return (
    <Box css={{ mb: 24 }}>
      <Switch checked={checked} onChange={handle} tabIndex={0} focusDataTestId={dataAttr}>
        {label}
      </Switch>
      {/* Beside the switch, not in it: who presses the explanation changes nothing. */}
      <Box css={{ mt: 8, ml: 56 }}>
        <SettingsDescription dataAttr={descriptionDataAttr}>{description}</SettingsDescription>
      </Box>
    </Box>
  );
}
