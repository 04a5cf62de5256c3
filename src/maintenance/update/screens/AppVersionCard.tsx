import type { ReactNode } from 'react';
import { picture } from '#ui-kit/icons/drawing.tsx';
import { Flex, Text } from '#ui-kit/index.ts';
import { updateAppTxt } from '../texts.ts';

const badge = (colour: string, path: string) =>
  picture(
    48,
    48,
    <>
      <circle cx="24" cy="24" r="22" fill={`var(--color-${colour}-soft)`} />
      <path
        d={path}
        fill="none"
        stroke={`var(--color-${colour}-text)`}
        strokeWidth="3.5"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>,
  );
export const UpToDateIcon = badge('success', 'm15 25 6.5 6.5L34 18');
export const UpdateAvailableIcon = badge('notice', 'M24 13v16m-7-6.5 7 7 7-7M16 35h16');

const UnknownIcon = badge('info', 'M24 14v11l7 4');

type Props = {
  isUpToDate: boolean;
  /** No check has told yet whether there is a newer version. */
  isUnknown?: boolean;
  currentVersion: string;
  targetVersion?: string;
  appCountry?: string;
  children?: ReactNode;
};

export const installedVersionText = (version: string, country = '') =>
  updateAppTxt('app-version-card.installed-version', { version, country: country.toUpperCase() });

/** Which version runs, or which one waits. */
export function AppVersionCard({
  isUpToDate,
  isUnknown = false,
  currentVersion,
  targetVersion,
  appCountry,
  children,
}: Props) {
  const KnownIcon = isUpToDate ? UpToDateIcon : UpdateAvailableIcon;
  const Picture = isUnknown ? UnknownIcon : KnownIcon;
  const version = targetVersion ?? '';
  return (
    <Flex direction="column" gap={16}>
      <Flex gap={16} alignItems="center">
        <Picture aria-hidden style={{ flexShrink: 0 }} />
        <Flex direction="column" gap={4}>
          <Text variant="caption-s">
            {isUpToDate
              ? updateAppTxt(isUnknown ? 'app-version-card.status-unknown' : 'app-version-card.status-up-to-date')
              : updateAppTxt('app-version-card.update-available', { version })}
          </Text>
          <Text variant="body-s">
            {isUpToDate
              ? installedVersionText(currentVersion, appCountry)
              : updateAppTxt('app-version-card.update-available-short', { version })}
          </Text>
        </Flex>
      </Flex>
      {children}
    </Flex>
  );
}
