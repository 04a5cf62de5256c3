import { helpDesk } from '#shared/help-desk.ts';
import { keepMinimumSize } from '#shell/page/window-size.ts';

// Runs beside the scripts of the chat's page, which hear of it by messages alone.
addEventListener('load', () => {
  document.title = 'Поддержка Вармео';
  keepMinimumSize(helpDesk.minWidth, helpDesk.minHeight);
  const query = new URLSearchParams(location.search);
  const payload = { name: query.get('name'), email: query.get('email') };
  postMessage({ type: 'init', payload }, location.origin);
});
