import { useEffect, useState } from 'react';
import { useDebouncedValue } from '#shared/page/hooks/use-debounced-value.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { NumericInput } from '../../legacy/inputs/index.ts';
import { Flex, IconButton } from '../../legacy/primitives/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { BonusText } from './parts.tsx';
import type { TransactionKind } from './store.ts';

const REST = 500;

type EditProps = {
  maxBonuses: number;
  bonuses: number;
  /** Gets the points once they rest. */
  onRecalc: (bonuses: number) => void;
  /** Gets each change at once. */
  onChange?: (bonuses: number) => void;
  /** What was typed before the field was there. */
  early?: string;
  onEarlyTaken?: () => void;
};

function BonusEdit({ maxBonuses, bonuses, onRecalc, onChange, early, onEarlyTaken }: EditProps) {
  const [value, setValue] = useState(bonuses);
  const rested = useDebouncedValue(value, REST);
  const latest = useLatest(onRecalc);
  useEffect(() => latest.current(rested), [rested, latest]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, where the whole number is selected
  useEffect(() => {
    if (!early) return;
    // The digit that has opened the field may still be being written, and no such command runs within another.
    queueMicrotask(() => {
      document.execCommand('insertText', false, early);
      onEarlyTaken?.();
    });
  }, []);

  return (
    <NumericInput
      dataTestAttr="spend-input"
      aria-label={uikitTxt('bonus-view.spend-option')}
      autoFocus
      showStepper
      showMax
      min={1}
      max={maxBonuses}
      disabled={value > maxBonuses}
      value={value}
      onChange={(typed) => {
        setValue(typed);
        onChange?.(typed);
      }}
    />
  );
}

type Props = EditProps & {
  transaction: TransactionKind;
  isEdited: boolean;
  handleEdit: () => void;
  canEdit?: boolean;
};

/** The points that may be written off, and the way to fewer. */
export function BonusTextWithEdit({ transaction, isEdited, handleEdit, canEdit, ...edit }: Props) {
  if (isEdited) return <BonusEdit {...edit} />;
  return (
    <Flex align="center" backgroundColor="transparent">
      <BonusText transaction={transaction} bonuses={edit.maxBonuses} />
      {canEdit && (
        <IconButton
          icon="edit"
          data-test="bonus-edit-btn"
          tabIndex={0}
          aria-label={uikitTxt('bonus-view.edit-button')}
          onClick={handleEdit}
        />
      )}
    </Flex>
  );
}
