import type { KeyboardEvent } from 'react';
import { FormInput, Option, Select } from '#ui-kit/legacy/inputs/index.ts';

type Props = {
  label: string;
  ports: readonly string[];
  value: string;
  onChange: (port: string) => void;
  onFocus?: () => void;
};

/** Enter would open the list, and the form goes on by it; the arrows and Space open the list as well. */
function submitForm(event: KeyboardEvent<HTMLSelectElement>) {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}

export const PortField = ({ label, ports, value, onChange, onFocus }: Props) => (
  <FormInput colorLabel="inherit" id="port" label={label}>
    <Select
      id="port"
      name="port"
      tabIndex={0}
      value={value}
      onKeyDown={submitForm}
      onFocus={onFocus}
      onChange={({ target }) => onChange(target.value.trim())}
    >
      {ports.map((port) => (
        <Option key={port} value={port}>
          {port}
        </Option>
      ))}
    </Select>
  </FormInput>
);
