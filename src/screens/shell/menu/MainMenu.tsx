/*
 * Shows the menu of pages in a modal drawer, with the user and the logout button at its foot.
 * Choosing a page or closing goes to the model's events, while the support chat and the logout go
 * to callbacks of the owner. Logging out takes two steps: the button opens a question and at the
 * same time asks the owner what would be left behind, and only the confirmation calls `onLogout`.
 */
import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { logger } from '#shared/logger/logger.ts';
import { actionLogProps } from '#shared/page/action-log.ts';
import { line } from '#ui-kit/icons/drawing.tsx';
import { BurgerMenu, Button, Dialog, Flex, Icon, Link, Modal, Notification, Text } from '#ui-kit/index.ts';
import { focusAdjacentMenuItem } from './focus-adjacent-menu-item.ts';
import styles from './MainMenu.module.css';
import * as model from './model.ts';
import { type MenuEntry, PAGE_IDS, type PageId } from './pages.ts';
import { mainMenuTxt } from './texts.ts';
import { UserInfo } from './UserInfo.tsx';

/**
 * A speech bubble, then three strokes of almost no length that show as the dots inside it.
 */
const CHAT_ICON = line(24, 'M4 5h16v11H11l-4.5 4V16H4zM8.5 10.5h.01M12 10.5h.01M15.5 10.5h.01');

type Props = {
  /**
   * Has an entry for every `PageId`; the order on screen comes from `PAGE_IDS` and not from this
   * record.
   */
  pages: Readonly<Record<PageId, MenuEntry>>;
  /** The page behind the menu. */
  current: PageId;
  onStartSupportChat: () => void;
  /**
   * Called only when the cashier confirms in the dialog, not by the logout button itself.
   */
  onLogout: () => void;
  /** The cashier is about to leave: finds out what he leaves behind. */
  getLogoutWarning: () => Promise<string>;
};

/** The list of the register's pages over the page that is shown. */
export function MainMenu({ pages, current, onStartSupportChat, onLogout, getLogoutWarning }: Props) {
  const [selectPage, exit] = useUnit([model.selectPage, model.exit]);
  const [isLeaving, setLeaving] = useState(false);
  // Undefined while the answer is awaited, which keeps the confirm button loading; the empty text
  // when there is nothing to warn of; otherwise the text that is shown, which also makes the
  // confirm button secondary.
  const [warning, setWarning] = useState<string>();
  const root = useRef<HTMLElement>(null);
  // Puts the focus on the current page's item once, when the menu opens, so a keyboard user starts
  // from where he is.
  useEffect(() => root.current?.querySelector<HTMLElement>('[aria-current]')?.focus(), []);

  // Opens the question at once and fills in the warning when it arrives. The last answer is
  // dropped first, so asking again after a cancel doesn't show an old warning.
  async function askToLeave() {
    setLeaving(true);
    setWarning(undefined);
    // A failed check is logged and counts as no warning. Without the catch `warning` would stay
    // undefined, the confirm button would go on loading, and the cashier couldn't leave.
    const found = await getLogoutWarning().catch((failure) => {
      logger.error('Не ясно, что останется после выхода', failure);
      return '';
    });
    setWarning(found);
  }
  // Sits on the modal's container, so it also hears keys pressed in the header and the footer,
  // outside the list of pages.
  function handleKey(event: KeyboardEvent) {
    if (event.key === KeyboardKeys.ArrowDown || event.key === KeyboardKeys.ArrowUp) {
      focusAdjacentMenuItem(event.nativeEvent, event.key === KeyboardKeys.ArrowUp, root.current);
    }
    // `code` names the physical key, so the shortcut works in a Russian layout too, where `key`
    // would be a Cyrillic letter.
    if (event.code === 'KeyQ' && event.ctrlKey) {
      event.preventDefault();
      // Keeps handlers further out from acting on the same press.
      event.stopPropagation();
      exit();
    }
  }

  return (
    <Modal
      open
      onClose={exit}
      title={mainMenuTxt('main-menu.title')}
      options={{
        autoFocusable: true,
        overlayClosable: true,
        containerClassname: styles.drawer,
        containerProps: { onKeyDown: handleKey },
        header: (
          <Flex gap={12} alignItems="center" className={styles.header}>
            <BurgerMenu label={mainMenuTxt('main-menu.close')} testId="menu-close-button" onClick={() => exit()} />
            <Text variant="header3">{mainMenuTxt('main-menu.title')}</Text>
          </Flex>
        ),
        footer: (
          <div className={styles.footer}>
            <UserInfo />
            <Button
              view="secondary"
              size="medium"
              fullWidth
              testId="menu-logout"
              {...actionLogProps('MainMenu/Logout')}
              onClick={() => void askToLeave()}
            >
              {mainMenuTxt('main-menu.logout-button')}
            </Button>
          </div>
        ),
      }}
    >
      <nav id="main-menu" ref={root} className={styles.items}>
        {PAGE_IDS.map((id) => (
          <a
            key={id}
            href={`#${id}`}
            data-test={pages[id].testId}
            aria-current={id === current ? 'page' : undefined}
            className={styles.item}
            onClick={(event) => {
              // The link has a real `href`, and without this the browser would follow it and
              // change the hash in the address; the choice goes through the model instead.
              event.preventDefault();
              selectPage(id);
            }}
          >
            <Icon data={pages[id].icon} size={24} />
            {pages[id].title()}
          </a>
        ))}
        <Link
          data-test="menu-chat"
          className={styles.item}
          onClick={() => {
            // The menu is told to close before the chat is started, so the chat isn't opened from
            // under a menu that was never dismissed.
            exit();
            onStartSupportChat();
          }}
        >
          <Icon data={CHAT_ICON} size={24} />
          {mainMenuTxt('main-menu.support-chat')}
        </Link>
      </nav>
      <Dialog
        open={isLeaving}
        title={mainMenuTxt('main-menu.logout-question')}
        okText={mainMenuTxt('main-menu.logout-confirm')}
        // What is still to be done here comes first.
        okButtonProps={{ view: warning ? 'secondary' : 'primary', loading: warning === undefined }}
        onOk={onLogout}
        onCancel={() => setLeaving(false)}
        cancelButton={
          <Button size="medium" view="secondary" onClick={() => setLeaving(false)}>
            {mainMenuTxt('main-menu.logout-cancel')}
          </Button>
        }
      >
        {mainMenuTxt('main-menu.logout-text')}
        {warning && (
          <div className={styles.warning}>
            <Notification type="warning" dataTestId="logout-warning">
              {warning}
            </Notification>
          </div>
        )}
      </Dialog>
    </Modal>
  );
}
