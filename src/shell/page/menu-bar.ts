import { MENU, type MenuRole } from '../menu.ts';
import { addElement } from './add-element.ts';
import { request } from './requests.ts';

/** Each menu with its groups of entries; technicians know them by these names in every country. */
const MENUS: Record<string, Partial<Record<MenuRole, string>>[]> = {
  Edit: [
    { undo: 'Undo', redo: 'Redo' },
    { cut: 'Cut', copy: 'Copy', paste: 'Paste', delete: 'Delete' },
    { selectAll: 'Select All' },
  ],
  View: [
    { reload: 'Reload', forceReload: 'Force Reload', toggleDevTools: 'Toggle Developer Tools' },
    { toggleFullScreen: 'Toggle Full Screen' },
  ],
};

const STYLE = `
  dialog { inset: 0 auto auto 0; margin: 0; padding: 8px; border: 0; border-radius: 0 0 8px; font: 15px/1.3 system-ui;
    color: #1f2933; background: #fff; box-shadow: 0 4px 24px #0005 }
  dialog[open] { display: flex; gap: 8px }
  dialog::backdrop { background: none }
  div { display: flex; flex-direction: column; min-width: 200px }
  b { padding: 4px 12px }
  hr { width: 100%; margin: 4px 0; border: 0; border-top: 1px solid #cbd2d9 }
  button { padding: 6px 12px; border: 0; border-radius: 4px; font: inherit; color: inherit; text-align: start; background: none }
  button:hover { background: #f0f4f8 }
  button:focus { color: #fff; background: #0b69a3; outline: 0 }
`;

const STEPS: Readonly<Record<string, [menu: number, entry: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

/** Shows the menus over everything else, with the focus on the first entry. */
function openMenus(choose: (role: MenuRole) => void) {
  const host = addElement(document.body, 'div');
  const root = host.attachShadow({ mode: 'open' });
  addElement(root, 'style', { textContent: STYLE });
  const dialog = addElement(root, 'dialog', { ariaLabel: 'Menu' });
  const menus = Object.entries(MENUS).map(([label, groups]) => {
    const menu = addElement(dialog, 'div', { role: 'menu', ariaLabel: label });
    addElement(menu, 'b', { textContent: label });
    return groups.flatMap((group, index) => {
      if (index > 0) addElement(menu, 'hr');
      return Object.entries(group).map(([role, textContent]) => {
        const onclick = () => {
          // The field that is meant gets the focus back first.
          dialog.close();
          choose(role as MenuRole);
        };
        return addElement(menu, 'button', { role: 'menuitem', textContent, onclick });
      });
    });
  });

  dialog.addEventListener('keydown', (event) => {
    // The screens behind must not take it for a key of their own.
    event.stopPropagation();
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const focused = root.activeElement as HTMLButtonElement;
    const place = menus.findIndex((entries) => entries.includes(focused));
    const entries = menus.at((place + step[0]) % menus.length)!;
    const entry = menus[place]!.indexOf(focused) + step[1];
    entries.at(step[1] ? entry % entries.length : Math.min(entry, entries.length - 1))!.focus();
  });
  dialog.addEventListener('click', ({ target }) => target === dialog && dialog.close());
  dialog.addEventListener('close', () => host.remove());
  dialog.showModal();
  return dialog;
}

/** Alt by itself, and not as a part of a shortcut, of a change of the layout or of a way to another window. */
function onAltAlone(act: () => void) {
  let isAlone = false;
  const isOver = () => {
    isAlone = false;
  };
  addEventListener(
    'keydown',
    ({ key, repeat, shiftKey, ctrlKey, metaKey }) => {
      if (!repeat) isAlone = key === 'Alt' && !shiftKey && !ctrlKey && !metaKey;
    },
    true,
  );
  addEventListener('pointerdown', isOver, true);
  addEventListener('blur', isOver);
  addEventListener(
    'keyup',
    (event) => {
      if (!isAlone) return;
      isOver();
      // The browser would go to a menu of its own.
      event.preventDefault();
      act();
    },
    true,
  );
}

/** The application's menus, hidden until Alt is pressed. `mayReload` is asked before the page begins anew. */
export function configureMenu(mayReload: () => boolean) {
  // There the browser's own stand at the top of the screen.
  if (navigator.platform.startsWith('Mac')) return;
  let menus: HTMLDialogElement | undefined;
  const choose = (role: MenuRole) => {
    if (/reload/i.test(role) && !mayReload()) return;
    request(MENU, role).catch(reportError);
  };
  onAltAlone(() => {
    // The event that tells of their closing comes later than the next key may.
    if (menus?.open) menus.close();
    else menus = openMenus(choose);
  });
}
