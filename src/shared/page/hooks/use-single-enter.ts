import { suppressEvent } from '../../keyboard/events.ts';
import { useDocumentKeyDown } from './use-document-key-down.ts';

/** While the view is shown, one press of Enter does one thing, however long it lasts. */
export function useSingleEnter() {
  useDocumentKeyDown((event) => {
    if (event.repeat && event.key === 'Enter') suppressEvent(event);
  }, true);
}
