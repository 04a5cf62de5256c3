/*
 * Makes up the vendor step of the connecting dialog. Choosing the vendor asks the model to create
 * its driver, on Windows alone, and moves on to the kind of connection. The hidden test button
 * takes a shorter way: it starts a search with the test driver and leaves the dialog at once.
 */
import { setFocusToSettings } from '#shared/page/focus.ts';
import { registry } from '#shared/run/registry.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Flex, Text } from '#ui-kit/index.ts';
import { connectTestDriver, createScaleEv, setModalOpen, setNextStep } from './model.ts';
import styles from './Scales.module.css';
import { scalesSettingsTxt } from './texts.ts';

type VendorProps = { name: string; label: string; testId: string; onClick: () => void };

/**
 * `label` is translated text that serves as caption, as part of the alt text and as a class name,
 * so that class changes with the language. `testId` marks the button both for tests and for the
 * log.
 */
export function Vendor({ name, label, testId, onClick }: VendorProps) {
  return (
    <Flex direction="column" gap={4} alignItems="center" className={styles.maker}>
      <Text variant="caption-s">{label}</Text>
      <button
        type="button"
        data-test={testId}
        data-log-id={testId}
        className={`${styles.vendor} ${name} ${label}`}
        onClick={onClick}
      >
        <img
          src={pictures['massa-k.svg']}
          alt={scalesSettingsTxt('select-vendor-content.connect-vendor-button-alt-text', { label })}
          className={`${name} ${label}`}
        />
      </button>
    </Flex>
  );
}

/** Only automated runs press it. */
export const ConnectTestDriver = () => (
  <button
    type="button"
    id="test-scale"
    data-test="test-scale"
    data-log-id="test-scale"
    tabIndex={1}
    style={{ display: 'none' }}
    onClick={() => {
      // Only starts the search: the dialog closes without waiting for its outcome.
      connectTestDriver('test-driver');
      setModalOpen(false);
      setFocusToSettings();
    }}
  >
    {scalesSettingsTxt('connect-test-driver.test-scales-driver-button')}
  </button>
);

export const SelectVendorContent = () => (
  <>
    <Vendor
      name="massa-k"
      label={scalesSettingsTxt('select-vendor-content.massa-k-vendor-label')}
      testId="vendor-massaK"
      onClick={() => {
        // The maker's driver is a program of Windows.
        if (registry.isWin32) createScaleEv('massa-k');
        // Does not wait for the driver either; if creating it fails, the failure turns up later in
        // the model's `$error`.
        setNextStep('SELECT_TYPE_CONNECT');
      }}
    />
    <ConnectTestDriver />
  </>
);
