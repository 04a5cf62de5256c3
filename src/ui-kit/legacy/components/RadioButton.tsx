/*
 * Renders a radio input with its label as a sibling, and a wrapper that groups several of them.
 */
import type { ChangeEventHandler, ReactNode } from 'react';
import './components.css';

type Props = {
  /**
   * Must be unique on the page, since the label finds its input by it. The label's test id derives
   * from it: `cash` gives `cash-btn`.
   */
  id: string;
  /** The arrows move between those of one name. */
  name?: string;
  label: ReactNode;
  /**
   * The caller must update it in onChange, or the choice springs back.
   */
  checked: boolean;
  autoFocus?: boolean;
  onChange: ChangeEventHandler<HTMLInputElement>;
};

export function RadioButton({ id, label, ...input }: Props) {
  return (
    <>
      <input {...input} type="radio" id={id} data-test={id} className="styled-radio styled-radio--new" />
      <label htmlFor={id} data-test={`${id}-btn`} className="control-label">
        {label}
      </label>
    </>
  );
}

export function RadioGroup({ children }: { children: ReactNode }) {
  return (
    <div role="radiogroup" data-test="bonus-transaction-radio" className="radios-wrapper">
      {children}
    </div>
  );
}
