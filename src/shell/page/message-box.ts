import type { MessageBox } from '../message-box.ts';
import { addElement } from './add-element.ts';

/** A key that was meant for what stood here before answers nothing. */
const SHORTEST_LOOK = 600;

const STYLE = `
  dialog { width: 30rem; max-width: 90vw; padding: 1.5rem; border: 0; border-radius: .75rem; font: 1rem/1.4 system-ui;
    color: #1f2933; background: #fff; box-shadow: 0 1rem 3rem #0006 }
  dialog::backdrop { background: #0006 }
  img { float: right; width: 3rem; margin-left: 1rem }
  h2 { margin: 0 0 .5rem; font-size: 1.25rem }
  p { margin: 0 0 1.5rem; white-space: pre-line; overflow-wrap: anywhere }
  form { display: flex; flex-wrap: wrap; gap: .5rem; justify-content: end }
  button { padding: .6rem 1.2rem; border: 1px solid #9aa5b1; border-radius: .5rem; font: inherit; background: #fff }
  button[autofocus] { border-color: #0b69a3; color: #fff; background: #0b69a3 }
  button:focus-visible { outline: 3px solid #40c3f7; outline-offset: 2px }
`;

/** Asks over everything else on the page; answers the number of the button. */
function ask({ title, message, buttons, defaultId, cancelId, icon }: MessageBox): Promise<number> {
  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'open' });
  const dialog = document.createElement('dialog');
  addElement(dialog, 'style', { textContent: STYLE });
  if (icon) addElement(dialog, 'img', { src: icon, alt: '' });
  addElement(dialog, 'h2', { id: 'title', textContent: title });
  addElement(dialog, 'p', { id: 'message', textContent: message });
  const form = addElement(dialog, 'form', { method: 'dialog' });
  let answer = cancelId;
  const shownAt = performance.now();
  for (const [id, textContent] of buttons.entries()) {
    const onclick = (event: Event) => {
      if (event.timeStamp - shownAt < SHORTEST_LOOK) event.preventDefault();
      else answer = id;
    };
    addElement(form, 'button', { textContent, onclick, autofocus: id === defaultId });
  }
  dialog.setAttribute('aria-labelledby', 'title');
  dialog.setAttribute('aria-describedby', 'message');
  // The screens behind must not take the answer for a key of their own.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  root.append(dialog);
  document.body.append(host);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener('close', () => {
      host.remove();
      resolve(answer);
    });
  });
}

/** Lets the main process ask over this page. */
export function offerMessageBoxes() {
  Object.assign(globalThis, { shellAsk: ask });
}
