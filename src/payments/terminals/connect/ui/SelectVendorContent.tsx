/*
 * Offers the makers that suit the country and platform, and starts what the chosen one needs. The
 * choice goes into the store, then either the next step is set or the search begins at once. The
 * outcome of an earlier search is shown below the tiles.
 */
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { build } from '#shared/run/build.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { Flex } from '#ui-kit/index.ts';
import { offeredVendors, usualAddressOf, VENDORS, type VendorName } from '../../page/vendors.ts';
import { type PinpadStep, pinpadStore } from '../store.ts';
import { Alert } from './Alert.tsx';
import { ReplaceProgram } from './ReplaceProgram.tsx';
import { Vendor } from './Vendor.tsx';

function VendorList({ onSelect }: { onSelect: (vendor: VendorName) => void }) {
  // Development builds and UI tests pass this on, which can widen the list of makers.
  const isTried = build.IS_DEV || testEnv.IS_UI_TEST;
  return (
    <Flex gap={16} wrap>
      {offeredVendors(useCountryRules(), { isTried, platform: systemService.platform }).map((name) => (
        <Vendor
          key={name}
          name={VENDORS[name].picture}
          label={VENDORS[name].title}
          testId={`vendor-${name}`}
          handleClick={() => onSelect(name)}
        />
      ))}
    </Flex>
  );
}

/**
 * Tells which step asks for what the vendor needs: 'bank' gives SELECT_BANK, an object gives
 * CONNECT_UNITODI. For 'nothing' it returns undefined, and choose then searches without asking.
 */
function stepOf(vendor: VendorName): PinpadStep | undefined {
  const { asks } = VENDORS[vendor];
  if (typeof asks === 'object') return 'CONNECT_UNITODI';
  return ({ nothing: undefined, bank: 'SELECT_BANK', 'address and name': 'IP_ADDRESS' } as const)[asks];
}

export function SelectVendorContent({ handleConnectPinpad }: { handleConnectPinpad: () => void }) {
  const { status, vendor } = useSelector(pinpadStore, (state) => state);

  function choose(name: VendorName) {
    // The vendor comes first, because neither the step nor handleConnectPinpad is told which one
    // was chosen.
    pinpadStore.setVendor(name);
    const step = stepOf(name);
    if (step) pinpadStore.setStep(step);
    else handleConnectPinpad();
  }
  return (
    <Flex direction="column" gap={24}>
      <VendorList onSelect={choose} />
      {status && !usualAddressOf(vendor) && <Alert status={status} />}
      <ReplaceProgram />
    </Flex>
  );
}
