/*
 * Puts the plant number and the address:port of the saved connection ahead of the caller's rows.
 * The spread props carry children too, but those between the tags replace them, so they are placed
 * again explicitly.
 */
import type { ConnectionRecord } from '../../operations.ts';
import { FRSettings, type FRSettingsProps } from '../settings-view.tsx';
import { vikiTxt } from './texts.ts';

type Props = FRSettingsProps & { connectionConfig: ConnectionRecord };

/** The settings of a connected Viki printer. */
export function VikiFRSettings({ connectionConfig, ...props }: Props) {
  const { address, port, config } = connectionConfig;
  return (
    <FRSettings {...props}>
      <FRSettings.FRProperty name={vikiTxt('fr-settings.plant-number')} value={config.plantNumber} />
      <FRSettings.FRProperty name={vikiTxt('fr-settings.connection-address')} value={`${address}:${port}`} />
      {props.children}
    </FRSettings>
  );
}
