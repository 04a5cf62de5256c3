/*
 * Checks in a browser which keys press the row buttons and how ButtonWithInfo looks in its
 * different states. The first test mounts each button twice, at tabIndex 0 and at -1, and compares
 * the keys that fired onClick with the expected lists. The second reads the classes, the tab index
 * and aria-disabled from the rendered element.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ButtonWithInfo } from './ButtonWithInfo.tsx';
import { DescriptionEditButton } from './DescriptionEditButton.tsx';
import { ElectronicCheckEditButton } from './ElectronicCheckEditButton.tsx';
import { RemoveButton } from './RemoveButton.tsx';

/**
 * `held` is a key repeat, which ButtonWithInfo takes and the picture buttons don't. The numpad key
 * has a code of its own, so a check for Enter alone misses it.
 */
const KEYS = {
  enter: { code: 'Enter' },
  numpad: { code: 'NumpadEnter' },
  held: { code: 'Enter', repeat: true },
  withCtrl: { code: 'Enter', ctrlKey: true },
  ctrlE: { code: 'KeyE', ctrlKey: true },
};
const cashier = { name: 'Кассир', imgActive: 'payment-cashier_a.svg', imgInactive: 'payment-cashier.svg' } as const;

type Press = { onClick: () => void; tabIndex?: number };
/**
 * Each row gives a name, a button, the keys that fire at tabIndex 0 and those that fire at -1.
 * Keep both lists in the order of KEYS, because toEqual compares the order too.
 */
const BUTTONS: [name: string, button: (props: Press) => ReactNode, keys: (keyof typeof KEYS)[], out: string[]][] = [
  ['description', (props) => <DescriptionEditButton {...props} />, ['enter'], []],
  ['electronic check', (props) => <ElectronicCheckEditButton {...props} />, ['enter', 'ctrlE'], ['ctrlE']],
  ['remove', (props) => <RemoveButton {...props} />, ['enter'], []],
  [
    'with info',
    (props) => <ButtonWithInfo {...props} {...cashier} enabled />,
    ['enter', 'numpad', 'held'],
    ['enter', 'numpad', 'held'],
  ],
  ['with info, disabled', (props) => <ButtonWithInfo {...props} {...cashier} />, [], []],
];

test.each(BUTTONS)('keys and clicks: %s', async (name, button, reachable, outOfTab) => {
  const onClick = vi.fn();
  const heard = async (tabIndex: number) => {
    const { container, unmount } = await render(button({ onClick, tabIndex }));
    const element = container.querySelector('[role=button]') as HTMLElement;
    element.click();
    // The row's name decides: one that ends in `disabled` expects no call from the click.
    expect(onClick).toHaveBeenCalledTimes(name.endsWith('disabled') ? 0 : 1);
    const keys = Object.entries(KEYS).filter(([, key]) => {
      // Cleared before each key, so a call counts just for the key sent next.
      onClick.mockClear();
      // React listens at the root, so without bubbling the event wouldn't reach onKeyDown.
      element.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true }));
      return onClick.mock.calls.length > 0;
    });
    onClick.mockClear();
    await unmount();
    return keys.map(([key]) => key);
  };
  expect(await heard(0)).toEqual(reachable);
  expect(await heard(-1)).toEqual(outOfTab);
});

test.each([
  ['enabled with a value', { enabled: true, value: 'Иванова' }, { active: true, disabled: false, tabIndex: 6 }],
  ['enabled without one', { enabled: true }, { active: false, disabled: false, tabIndex: 6 }],
  [
    'the usual value',
    { enabled: true, value: 'Иванова', optionalActive: true },
    { active: false, disabled: false, tabIndex: 6 },
  ],
  ['only clickable', { alwaysClickable: true, value: '1' }, { active: true, disabled: false, tabIndex: -1 }],
  ['neither', { value: '1' }, { active: false, disabled: true, tabIndex: -1 }],
])('the look of a button with info: %s', async (_name, props, expected) => {
  // The 6 survives only while `enabled` is set; a button that is merely clickable takes presses
  // but gets -1.
  const { container } = await render(<ButtonWithInfo {...cashier} {...props} tabIndex={6} onClick={() => {}} />);
  const { classList, tabIndex, ariaDisabled } = container.querySelector('[role=button]') as HTMLElement;
  expect({ active: classList.contains('active'), disabled: classList.contains('disabled'), tabIndex }).toEqual(
    expected,
  );
  // When not disabled the attribute is absent, not "false", hence the comparison with "true".
  expect(ariaDisabled === 'true').toBe(expected.disabled);
});
