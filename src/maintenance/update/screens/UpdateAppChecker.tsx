/*
 * Reads the state of the update from the store and shows it as a version card with the updater
 * button inside and short captions below. It dispatches nothing itself: the button acts, the store
 * changes, and the selectors bring the new state back here.
 */
import { countryOf } from '#shared/domain/country.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { build } from '#shared/run/build.ts';
import { Flex, Text } from '#ui-kit/index.ts';
import { selectors } from '../page/state.ts';
import { updateAppTxt } from '../texts.ts';
import { AppVersionCard, installedVersionText } from './AppVersionCard.tsx';
import { UpdaterButton } from './UpdaterButton.tsx';

/** The version that runs, the one that there is, and the way from one to the other. */
export function UpdateAppChecker() {
  const country = countryOf(useSettings());
  const { errorMessage, isChecked } = useAppSelector(selectors.updateState);
  const { isReady, isError, isIdle } = useAppSelector(selectors.statuses);
  // Up to date alone proves nothing before a check has succeeded: without `isChecked` the card is
  // told that the answer is unknown.
  const isUpToDate = useAppSelector(selectors.isUpToDate);
  const targetVersion = useAppSelector(selectors.targetVersion);
  // `isReady` keeps the two error captions apart. Once a version is ready, an error is a plain
  // note; before that, any message is a red alert.
  return (
    <Flex direction="column" gap={12}>
      <AppVersionCard
        isUpToDate={isUpToDate}
        isUnknown={isUpToDate && !isChecked}
        currentVersion={build.VERSION}
        targetVersion={targetVersion}
        appCountry={country}
      >
        <UpdaterButton />
      </AppVersionCard>
      {isReady && isError && <Text variant="caption-s">{errorMessage}</Text>}
      {isIdle && <Text variant="caption-s">{updateAppTxt('update-app-checker.idle-text')}</Text>}
      {!isReady && errorMessage && (
        <Text variant="caption-s" color="var(--color-danger-text)" role="alert">
          {errorMessage}
        </Text>
      )}
      {!isUpToDate && <Text variant="caption-s">{installedVersionText(build.VERSION, country)}</Text>}
    </Flex>
  );
}
