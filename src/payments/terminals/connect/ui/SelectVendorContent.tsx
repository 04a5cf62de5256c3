import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { systemService } from '#shared/run/system-facts.ts';
import { Flex } from '#ui-kit/index.ts';
import { type PinpadStep, pinpadStore } from '../store.ts';
import { offeredVendors, type VendorFacts, type VendorName } from '../vendors.ts';
import { Alert } from './Alert.tsx';
import { Vendor } from './Vendor.tsx';

/** What has to be known before this maker's terminal can be sought; the others are sought at once. */
const NEXT_STEPS: Partial<Record<VendorName, PinpadStep>> = {
  inpas: 'SELECT_BANK',
  testpinpad: 'SELECT_BANK',
  kaspi: 'IP_ADDRESS',
  unitodi: 'CONNECT_UNITODI',
};

function VendorList({ onSelect, ...facts }: VendorFacts & { onSelect: (vendor: VendorName) => void }) {
  return (
    <Flex gap={16} wrap>
      {offeredVendors(facts).map(({ name, title }) => (
        <Vendor key={name} name={name} label={title} testId={`vendor-${name}`} handleClick={() => onSelect(name)} />
      ))}
    </Flex>
  );
}

export function SelectVendorContent({ handleConnectPinpad }: { handleConnectPinpad: () => void }) {
  const { country } = useSettings();
  const { status, vendor } = useSelector(pinpadStore, (state) => state);

  function choose(name: VendorName) {
    pinpadStore.setVendor(name);
    const step = NEXT_STEPS[name];
    if (step) pinpadStore.setStep(step);
    else handleConnectPinpad();
  }
  return (
    <Flex direction="column" gap={24}>
      <VendorList country={country} platform={systemService.platform} onSelect={choose} />
      {status && vendor !== 'unitodi' && <Alert status={status} />}
    </Flex>
  );
}
