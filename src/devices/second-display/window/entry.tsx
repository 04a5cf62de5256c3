/*
 * Starts the customer's page: subscribes to the register, scales the root to the window and
 * renders the screen.
 */
import { createRoot } from 'react-dom/client';
import '#ui-kit/styles/tokens.css';
import { CustomerScreen } from './CustomerScreen.tsx';
import { listenToRegister } from './shown.ts';

listenToRegister();

const root = document.getElementById('customer')!;
Object.assign(root.style, { position: 'fixed', inset: 0 });
function fillDisplay() {
  // The tighter side decides: 1366 × 768 gives min(1.33, 1.28) = 1.28.
  root.style.zoom = String(Math.min(innerWidth / 1024, innerHeight / 600));
}
addEventListener('resize', fillDisplay);
fillDisplay();

createRoot(root).render(<CustomerScreen />);
