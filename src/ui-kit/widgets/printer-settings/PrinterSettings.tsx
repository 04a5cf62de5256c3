/*
 * Shows a link that opens a window with three steps for setting up a receipt printer, and a button
 * there that leads to a longer article. `PrinterSettings` holds the open state and builds the
 * article's address; `PrinterSettingsModal` gets everything through props, so another owner can
 * open it without the link. The article's path is already percent-encoded and starts with a slash,
 * so it replaces any path in `supportUrl` and keeps only its origin.
 */
import { useState } from 'react';
import { Settings } from '#shared/page/settings/settings.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { Button } from '../../button/index.ts';
import { Flex } from '../../flex/index.ts';
import { Icon } from '../../icon/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { pictures } from '../../images/pictures.ts';
import { Link } from '../../link/index.ts';
import { Modal } from '../../modal/index.ts';
import { Text } from '../../text/index.ts';
import { printerSettingsTxt } from './texts.ts';

/** On the help site, whose host the installation names. */
export const XPRINTER_SETTINGS_ARTICLE_URL = encodeURI(
  '/hc/ru/касса и розница/оборудование в кассе/подключение_xprinter',
);

export const PrinterSettingsScreenshot = pictures['printer-settings.svg'];
export const PaperSizeSettingsScreenshot = pictures['paper-size-settings.svg'];

/** How to set up a receipt printer in the system: a link with its window. */
export function PrinterSettings() {
  // Only `onClose` resets this. Opening the article leaves the window up, so the steps can still
  // be read beside it.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Link tabIndex={0} aria-haspopup="dialog" onClick={() => setOpen(true)}>
        {printerSettingsTxt('printer-settings.link')}
      </Link>
      <PrinterSettingsModal
        open={isOpen}
        onClose={() => setOpen(false)}
        onOpenLink={() => openExternalUrl(new URL(XPRINTER_SETTINGS_ARTICLE_URL, Settings.get.supportUrl).href)}
      />
    </>
  );
}

type Props = { open: boolean; onClose: () => void; onOpenLink: () => void };

/**
 * The window's usual buttons are switched off with null, and the OK slot is given a button that
 * calls `onOpenLink` instead of closing.
 */
export function PrinterSettingsModal({ open, onClose, onOpenLink }: Props) {
  return (
    <Modal
      open={open}
      title={printerSettingsTxt('printer-settings.title')}
      onClose={onClose}
      options={{
        closable: true,
        actionButton: null,
        cancelButton: null,
        containerProps: { tabIndex: 0 },
        okButton: (
          <Button size="medium" fullWidth onClick={onOpenLink}>
            {printerSettingsTxt('printer-settings.article-button')}
            <Icon data={Icons.OpenLink24} size={24} aria-hidden="true" />
          </Button>
        ),
      }}
    >
      <PrinterSettingsInstruction />
    </Modal>
  );
}

/**
 * The step numbers are written here and not in the texts, so a step that is added or moved has to
 * be renumbered by hand. Each picture belongs to the step above it; the third step has none.
 */
function PrinterSettingsInstruction() {
  return (
    <Flex direction="column" gap={16}>
      <Text variant="body-s">1. {printerSettingsTxt('printer-settings.step-printer')}</Text>
      <img src={PrinterSettingsScreenshot} alt={printerSettingsTxt('printer-settings.printer-picture')} />
      <Text variant="body-s">2. {printerSettingsTxt('printer-settings.step-paper')}</Text>
      <img src={PaperSizeSettingsScreenshot} alt={printerSettingsTxt('printer-settings.paper-picture')} />
      <Text variant="body-s">3. {printerSettingsTxt('printer-settings.step-test')}</Text>
    </Flex>
  );
}
