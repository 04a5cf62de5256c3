/*
 * Shows one QR code at a time, with an arrow on either side and a row of dots to jump by. The
 * active index is the only state: arrows and dots set it, and the picture, the arrow looks and the
 * active dot follow from it. An entry without a code shows the completion message in place of a
 * picture.
 */
import { useState } from 'react';
import { pictures } from '../../images/pictures.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';
import './QrCodeCarousel.css';

type Props = {
  /** Addresses of the pictures; null for an entry without a code. */
  qrCodes: readonly (string | null)[];
  completeMessage: string;
};

export function QrCodeCarousel({ qrCodes, completeMessage }: Props) {
  // Not reset when the list changes, so the code below must cope with an index past the end.
  const [active, setActive] = useState(0);
  // Undefined for an empty list or an index past the end; both are shown like null, with the
  // completion message.
  const current = qrCodes[active];
  // A list that has become shorter may end before the active place.
  const last = qrCodes.length - 1;
  // An inactive arrow stays clickable, so `next` must be harmless by itself. At place 0 of 3 the
  // left one sets 0 again and the right one sets 1. If the list shrinks to 2 entries while place 4
  // is active, the right one looks inactive but leads to 1, the last entry.
  const arrow = (side: 'left' | 'right', canMove: boolean, next: number) => (
    <button
      type="button"
      className={canMove ? 'qr-code-arrow-button active' : 'qr-code-arrow-button'}
      onClick={() => setActive(next)}
    >
      <img src={pictures[`arrow-${side}-${canMove ? 'active' : 'inactive'}.svg`]} alt="arrow" />
    </button>
  );
  return (
    <div className="preloader">
      <div className="qr-code">
        {arrow('left', active > 0, Math.max(active - 1, 0))}
        {current === null || current === undefined ? (
          <div>
            <img src={pictures['payment-modal-alert-success.svg']} alt="icon" className="icon" />
            <div className="message">{completeMessage}</div>
            <div className="fiscal-warning message">{uiTxt('qr-code-carousel.fiscal-receipt-warning')}</div>
          </div>
        ) : (
          <div>
            <img src={current} alt="qr" className="qr-code" />
            <div className="message" />
          </div>
        )}
        {arrow('right', active < last, last < 0 ? active : Math.min(active + 1, last))}
      </div>
      <div className="qr-code-select">
        {qrCodes.map((_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
          <button key={index} type="button" onClick={() => setActive(index)}>
            <img src={pictures[index === active ? 'oval-active.svg' : 'oval-inactive.svg']} alt="next" />
          </button>
        ))}
      </div>
    </div>
  );
}
