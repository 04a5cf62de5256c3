/*
 * Shows a message beside an error picture; the `alert` role has screen readers announce it when it
 * appears.
 */
import type { ReactNode } from 'react';
import { pictures } from '../../images/pictures.ts';
import './components.css';

export function Alert({ message }: { message: ReactNode }) {
  return (
    <div role="alert" data-test="alert" className="alert">
      <img src={pictures['payment-modal-alert-error.svg']} alt="warning icon" className="icon" />
      {message}
    </div>
  );
}
