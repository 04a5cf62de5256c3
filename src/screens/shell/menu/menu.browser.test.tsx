/*
 * Checks the menu in a real browser: first the whole menu with its keys and its effect on the
 * model's store, then the function that moves the focus, on a small hand-made list of links.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { focusAdjacentMenuItem } from './focus-adjacent-menu-item.ts';
import { MainMenu } from './MainMenu.tsx';
import { $selectedPage, exit } from './model.ts';
import { type MenuEntry, PAGE_IDS, type PageId } from './pages.ts';

/**
 * Object.fromEntries knows its keys only as strings, hence the cast; the entries come from
 * PAGE_IDS itself, so no page is left out.
 */
const pages = Object.fromEntries(
  PAGE_IDS.map((id): [string, MenuEntry] => [id, { testId: id, icon: Icons.User, title: () => id }]),
) as Record<PageId, MenuEntry>;

it('is walked round by the arrows, opens a page by Enter and closes by the keys that opened it', async () => {
  const onExit = vi.fn();
  const stop = exit.watch(onExit);
  const menu = await render(
    <AppStoreProvider>
      <MainMenu
        pages={pages}
        current="DemandPage"
        onStartSupportChat={() => {}}
        onLogout={() => {}}
        getLogoutWarning={async () => 'Смена открыта'}
      />
    </AppStoreProvider>,
  );
  // Links are found by their accessible name, which for a page is its id, because the titles above
  // return the id.
  const link = (name: string) => page.getByRole('link', { name });
  await expect.element(link('DemandPage')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(link('Чат с поддержкой')).toHaveFocus();
  // From the chat, the last link, three steps down lead to DemandPage, SaleReturnPage and
  // ShiftPage. The empty hash shows that Enter chose the page without following the link.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  expect([$selectedPage.getState(), location.hash]).toEqual(['ShiftPage', '']);
  // Ctrl+Q fires exit once, and exit sets the store back to 0.
  await userEvent.keyboard('{Control>}q{/Control}');
  expect([$selectedPage.getState(), onExit.mock.calls.length]).toEqual([0, 1]);

  await menu.unmount();
  stop();
});

it('lets the first item take the focus from outside, but only forwards', () => {
  const root = document.body.appendChild(document.createElement('nav'));
  // The middle link has no href and is passed over, so the walk knows only 1 and 3.
  root.innerHTML = '<a href="#1">1</a><a>2</a><a href="#3">3</a>';
  const event = new KeyboardEvent('keydown', { cancelable: true });
  const focused = (reverse: boolean) => {
    focusAdjacentMenuItem(event, reverse, root);
    return document.activeElement?.textContent;
  };
  focusAdjacentMenuItem(event, true, root);
  expect([root.contains(document.activeElement), event.defaultPrevented]).toEqual([false, true]);
  // Outside gives position -1, so forwards starts at index 0; then come 1 and, as 2 % 2 is 0, the
  // first again. Backwards from 0 asks for at(-1), the last.
  expect([focused(false), focused(false), focused(false), focused(true)]).toEqual(['1', '3', '1', '3']);
  root.remove();
  // Without a root the list is empty and the call must simply not throw.
  focusAdjacentMenuItem(event, false, null);
});
