/*
 * Lays out the settings as a vertical list of tabs beside the open section and makes both usable
 * by keyboard alone. The open section is kept in a shared store, so it can be chosen from outside
 * as well. Keys pressed in the list are handled by the list itself; a listener on the document
 * takes those that work everywhere on the page.
 */
import { clsx } from 'clsx';
import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect } from 'react';
import { isForWindow, setFocusToMenu } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import type { SettingsSection } from '#shared/page/settings/section.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { MenuPage, MenuPageHeader } from '#ui-kit/widgets/frames/index.ts';
import { mainMenuTxt } from '../menu/texts.ts';
import { $settingsSection, openSettingsSection } from './open-section.ts';
import styles from './SettingsPage.module.css';

type Props<SectionProps> = {
  /** Those that this shop needs. */
  sections: readonly SettingsSection<SectionProps>[];
  /**
   * The same object is spread into the View of whichever section is open.
   */
  sectionProps: SectionProps;
  hasAlerts: boolean;
  showMainMenu: () => void;
  onRunSync: (isFast: boolean) => void;
};

/**
 * Matches what can be reached by Tab: disabled controls and those with tabindex -1 are left out.
 */
const CONTROL = '#settings :is([tabindex], button, input, select):not([tabindex="-1"], :disabled)';
/**
 * Focuses the first match in document order, without scrolling to it; with no match the focus
 * stays where it is.
 */
const enterSection = () => document.querySelector<HTMLElement>(CONTROL)?.focus({ preventScroll: true });

/** The list of sections beside the open one. The arrows choose, Enter goes in, Escape comes back. */
export function SettingsPage<SectionProps extends object>(props: Props<SectionProps>) {
  const { sections, sectionProps, hasAlerts, showMainMenu, onRunSync } = props;
  const [chosen, open] = useUnit([$settingsSection, openSettingsSection]);
  // A section that was chosen but is not among those of this shop falls back to the first, so the
  // list must not be empty. The panel is keyed by this id: another section mounts its View anew
  // and drops the local state of the former.
  const current = sections.find(({ id }) => id === chosen) ?? sections[0]!;
  useEffect(setFocusToMenu, []);
  // A device that was connected takes its button away: the next key is meant for what came instead.
  useLostFocus(enterSection);

  useDocumentKeyDown((event) => {
    // Leaves alone the keys that something else has already handled and those meant for an open
    // window.
    if (event.defaultPrevented || isForWindow(event)) return;
    const isInMenu = document.getElementById('settingsMenu')?.contains(event.target as Node);
    // A false entry means that the key is not ours now: F5 without Ctrl, or Escape when the focus
    // is already in the list. It then keeps its usual effect, since the default is prevented only
    // for an action that runs.
    const actions: Record<string, (() => void) | false> = {
      F5: event.ctrlKey && (() => onRunSync(true)),
      Escape: !isInMenu && setFocusToMenu,
    };
    const act = actions[event.code];
    if (!act) return;
    event.preventDefault();
    act();
  });

  // The arrows up and down open the neighbouring section at once and take the focus along; Enter
  // and ArrowRight go into the open one.
  function handleMenuKey(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // The list does not wrap: above the first and below the last there is no section, so next is
    // undefined and the arrow falls through to the return. Other keys have no step and give
    // undefined as well.
    const next = step && sections[sections.indexOf(current) + step];
    if (next) {
      open(next.id);
      // The button is already in the page, as all tabs are rendered, and a tabindex of -1 does not
      // hinder focus from code.
      document.getElementById(`settings-${next.id}`)?.focus();
    } else if (event.key === 'Enter' || event.key === 'ArrowRight') enterSection();
    else return;
    event.preventDefault();
  }

  return (
    <MenuPage>
      <MenuPageHeader
        title={mainMenuTxt('main-menu.settings-page-title')}
        hasAlerts={hasAlerts}
        onMenuClick={showMainMenu}
      />
      <div className={styles.columns}>
        <div
          id="settingsMenu"
          role="tablist"
          aria-orientation="vertical"
          aria-label={settingsTxt('settings-page.menu')}
          className={styles.menu}
          onKeyDown={handleMenuKey}
        >
          {sections.map(({ id, title }) => {
            // Only the current tab has tabindex 0, so Tab enters the list at it and then leaves;
            // the other tabs are reached by the arrows.
            const isCurrent = id === current.id;
            return (
              <button
                key={id}
                id={`settings-${id}`}
                type="button"
                role="tab"
                aria-selected={isCurrent}
                aria-controls="settings-section"
                tabIndex={isCurrent ? 0 : -1}
                data-test={`settings-${id}`}
                data-log-id={`settings-${id}`}
                // By this class the focus finds back.
                className={clsx(styles.item, isCurrent && 'active')}
                onClick={() => open(id)}
              >
                {title()}
              </button>
            );
          })}
        </div>
        <main
          key={current.id}
          id="settings-section"
          role="tabpanel"
          aria-labelledby={`settings-${current.id}`}
          className={styles.section}
        >
          <current.View {...sectionProps} />
        </main>
      </div>
    </MenuPage>
  );
}
