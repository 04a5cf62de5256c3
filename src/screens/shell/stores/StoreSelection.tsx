import { useUnit } from 'effector-react';
import { useEffect, useRef } from 'react';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Button, Flex, Loader, Notification, Pager, Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
import * as model from './model.ts';
import styles from './StoreSelection.module.css';
import { storeSelectionTxt } from './texts.ts';

type Props = {
  /** Why the last choice could not be entered; the empty text when all is well. */
  error: string;
  /** The chosen store is being entered. */
  loading: boolean;
  /** The store is chosen; `$selectedStore` holds it. */
  onSelect: () => void;
  cancelText: string;
  onCancel: () => void;
};

export function StoreSelection({ error, loading, onSelect, cancelText, onCancel }: Props) {
  const [names, total, offset, selected] = useUnit([
    model.$storesPerPage,
    model.$totalCount,
    model.$offset,
    model.$selectedStoreId,
  ]);
  const [setOffset, select, reset] = useUnit([model.changeOffset, model.setSelectedStoreId, model.unmount]);
  const list = useRef<HTMLUListElement>(null);
  useEffect(() => reset, [reset]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its first store, or at the one that was refused
  useEffect(() => {
    const rows = list.current?.querySelectorAll('button') ?? [];
    if (!loading) (rows[Number(selected) - offset] ?? rows[0])?.focus();
  }, [offset, loading]);

  return (
    <CardPage data-test="store-selection" className={styles.card}>
      <Text variant="header1">{storeSelectionTxt('store-selection.store-selection-title')}</Text>
      {error !== '' && (
        <div role="alert">
          <Notification type="warning">{error}</Notification>
        </div>
      )}
      {names.length === 0 ? (
        <Text>{storeSelectionTxt('store-selection.empty-list-message')}</Text>
      ) : (
        <ul ref={list} className={styles.list} onKeyDown={walkButtons}>
          {names.map((name, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: names repeat, and a store is known by its place
            <li key={offset + place}>
              <button
                type="button"
                className={styles.store}
                data-test="store"
                data-log-id="store"
                disabled={loading}
                onClick={() => {
                  select(offset + place);
                  onSelect();
                }}
              >
                {name}
                {loading && offset + place === selected && <Loader className={styles.busy} />}
              </button>
            </li>
          ))}
        </ul>
      )}
      <Flex justifyContent="space-around" alignItems="center">
        <Button view="transparent-light" size="medium" onClick={onCancel}>
          {cancelText}
        </Button>
        {total > model.PAGE_SIZE && (
          <Pager className="" pageSize={model.PAGE_SIZE} total={total} offset={offset} setOffset={setOffset} />
        )}
      </Flex>
    </CardPage>
  );
}
