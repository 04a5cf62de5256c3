import { createRef, useMemo } from 'react';
import { legacyReceiptTxt } from '#receipt/texts.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { ActionMenu, type MenuItemData } from '#ui-kit/index.ts';

const ICONS = {
  'receipt-options-menu.precheck-label': Icons.Precheck,
  'receipt-options-menu.advance-button': Icons.Advance,
  'receipt-options-menu.clear-button': Icons.Delete,
  'receipt-options-menu.postpone-button': Icons.CheckSave24,
  'receipt-options-menu.prepayment-option': Icons.Prepaid24,
  'receipt-options-menu.cancel-prepayment': Icons.CancelPrepaid24,
} as const;

/** The icon of an entry whose label is one of the menu's own texts in the language of the moment. */
export const mapMenuItemIconByLabel = (label: string) =>
  Object.entries(ICONS).find(([key]) => legacyReceiptTxt(key as keyof typeof ICONS) === label)?.[1];

export const receiptMenuButton = createRef<HTMLButtonElement>();

/** What else can be done with the receipt. Label the entries anew at each drawing: the language may change. */
export function ReceiptOptionsMenu({ items }: { items: readonly MenuItemData[] }) {
  const withIcons = useMemo(
    () => items.map((item) => ({ ...item, icon: mapMenuItemIconByLabel(item.label) ?? item.icon })),
    [items],
  );
  return <ActionMenu ref={receiptMenuButton} dataTestId="points-menu" items={withIcons} />;
}
