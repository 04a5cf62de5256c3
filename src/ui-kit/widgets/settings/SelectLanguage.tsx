/*
 * Lets the cashier pick a language, asks whether to restart, and tells the owner only after a yes.
 * The pick waits in `chosen` while the dialog is open; `language` stays the one in force and comes
 * only from the owner.
 */
import { useState } from 'react';
import { APP_LANGUAGES, type AppLanguage } from '#shared/texts/texts.ts';
import { Button } from '../../button/index.ts';
import { Dialog } from '../../dialog/index.ts';
import { Flex } from '../../flex/index.ts';
import { Segment } from '../../segment/index.ts';
import { Text } from '../../text/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

type Props = { language: AppLanguage; onChange: (language: AppLanguage) => void };

/**
 * Built once, since the list of languages does not depend on props; each option gets its own test
 * id, such as `select-language-uz`.
 */
const OPTIONS = APP_LANGUAGES.map((option) => ({ ...option, dataTestId: `select-language-${option.value}` }));

/** Another language needs a new start of the register: the owner stores it and restarts. */
export function SelectLanguage({ language, onChange }: Props) {
  // Meaningful only while the dialog is open. After a cancel it keeps the refused language, which
  // does no harm: the segment shows `language`, and the next pick overwrites this before asking
  // again.
  const [chosen, setChosen] = useState(language);
  const [isAsking, setAsking] = useState(false);
  const close = () => setAsking(false);
  return (
    <Flex direction="column" gap={8} alignItems="flex-start">
      <Text variant="body-s">{uikitTxt('select-language.selected-language')}</Text>
      <Segment
        aria-label={uikitTxt('select-language.selected-language')}
        scale="small"
        inputTabIndex={0}
        options={OPTIONS}
        value={language}
        onChange={(value) => {
          // The segment's value is not moved here. With RU in force and UZ picked, RU stays
          // checked until the owner passes another `language`.
          setChosen(value);
          setAsking(true);
        }}
      />
      {language === 'uz' && <Text variant="caption-s">{uikitTxt('select-language.untranslated-content-warning')}</Text>}
      <Dialog
        open={isAsking}
        title={uikitTxt('select-language.reboot-cash-register-dialog-title')}
        okText={uikitTxt('select-language.confirm-reboot-button')}
        okButtonProps={{ view: 'primary', testId: 'select-language-confirm' }}
        onOk={() => {
          // Closes first, so the dialog does not depend on what the owner does in `onChange`.
          close();
          onChange(chosen);
        }}
        cancelButton={
          <Button size="medium" view="secondary" onClick={close}>
            {uikitTxt('select-language.cancel-button')}
          </Button>
        }
        onCancel={close}
      >
        <Flex direction="column" gap={8}>
          <span>{uikitTxt('select-language.reboot-required-message')}</span>
          <span>{uikitTxt('select-language.untranslated-content-warning')}</span>
        </Flex>
      </Dialog>
    </Flex>
  );
}
