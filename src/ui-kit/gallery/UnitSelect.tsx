/*
 * Draws a unit picker that keeps its own choice, starting at piece, and shows litre as a disabled
 * option so that this state is visible too.
 */
import { useState } from 'react';
import { Select } from '../select/index.ts';
import { galleryTxt } from './texts.ts';

export function UnitSelect() {
  const [unit, setUnit] = useState('piece');
  return (
    <Select aria-label={galleryTxt('unit')} value={unit} onChange={setUnit} fullWidth>
      {(['piece', 'kilogram', 'litre', 'metre'] as const).map((key) => (
        <Select.Option key={key} value={key} disabled={key === 'litre'}>
          {galleryTxt(key)}
        </Select.Option>
      ))}
    </Select>
  );
}
