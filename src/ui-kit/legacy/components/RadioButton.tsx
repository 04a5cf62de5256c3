import type { ChangeEventHandler, ReactNode } from 'react';
import './components.css';

type Props = { id: string; label: ReactNode; checked: boolean; onChange: ChangeEventHandler<HTMLInputElement> };

export function RadioButton({ id, label, checked, onChange }: Props) {
  return (
    <>
      <input
        type="radio"
        id={id}
        data-test={id}
        className="styled-radio styled-radio--new"
        checked={checked}
        onChange={onChange}
      />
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
