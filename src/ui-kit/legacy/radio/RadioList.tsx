/*
 * Shows a list of named entries as a radio group with a line between the rows. The group is
 * controlled: the chosen name comes in as `value`, and a choice is reported through the `onChange`
 * that is passed on to the inputs, where `target.value` is the entry's name.
 */
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { styled, tokens } from '../styles/index.ts';
import { Radio, type RadioProps } from './Radio.tsx';

const RadioItemInner = styled('div', {
  display: 'flex',
  alignItems: 'center',
  '&:not(:last-child)': { borderBottom: `1px solid ${tokens.color.delimiter}` },
});

export const RadioItem = (props: RadioProps) => (
  <RadioItemInner>
    <Radio {...props} />
  </RadioItemInner>
);

type Props = Omit<RadioProps, 'label' | 'dataAttr' | 'value' | 'list'> & {
  list: readonly { name: string; label: string }[];
  /** The name of the chosen entry. */
  value?: string;
};

/**
 * Entry names serve as React keys and input values, so they must not repeat. A `value` that
 * matches no entry leaves the group without a choice.
 */
export function RadioList({ list, value, name, ...radio }: Props) {
  // The arrow keys walk only between inputs of one name.
  const ownName = useUniqueId();
  return (
    <div role="radiogroup">
      {list.map((entry, index) => (
        <RadioItem
          key={`key-${entry.name}`}
          {...radio}
          name={name ?? ownName}
          dataAttr={`id-${entry.name}`}
          label={entry.label}
          value={entry.name}
          checked={value === entry.name}
          tabIndex={index}
        />
      ))}
    </div>
  );
}
