/*
 * Offers USB, the one kind of connection, as a table row that can be chosen by mouse or keyboard.
 * The key listener sits on the document, so the down arrow can bring the focus to the row from
 * elsewhere; Enter counts only once the row has it. Both ways end in `choose`.
 */
import { useRef } from 'react';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { getPortList, setNextStep } from './model.ts';
import styles from './Scales.module.css';
import { scalesSettingsTxt } from './texts.ts';

const choose = () => {
  setNextStep('CONNECT');
  // The ports are asked for on each choice, so coming back to this step and choosing again
  // requests the list anew.
  getPortList();
};

export function SelectTypeConnectContent() {
  const row = useRef<HTMLTableRowElement>(null);
  useDocumentKeyDown((event) => {
    if (event.code.includes(KeyboardKeys.ArrowDown)) row.current?.focus();
    else if (event.code.includes(KeyboardKeys.Enter) && document.activeElement === row.current) {
      // Keeps the browser from also acting on this Enter.
      event.preventDefault();
      choose();
    }
  });
  return (
    <table className={styles.types}>
      <tbody>
        <tr ref={row} tabIndex={1} data-test="connection-usb" onClick={choose}>
          <td>
            <img
              src={pictures['usb-icon.svg']}
              alt={scalesSettingsTxt('select-type-connect-content.usb-connection-alt-text')}
            />
          </td>
          <td>USB</td>
        </tr>
      </tbody>
    </table>
  );
}
