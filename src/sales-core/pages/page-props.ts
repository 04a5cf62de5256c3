import type { PageId } from '#screens/shell/menu/index.ts';
import type { Workstation } from '../session/workstation.ts';

/** What the main frame gives to each page. */
export type PageProps = {
  page: PageId;
  workstation: Workstation;
  /** The menu button shows that something waits for the cashier. */
  hasAlerts: boolean;
  showMainMenu(): void;
  openPage(page: PageId): void;
  /** Synchronises with the service; fast: only what has changed. */
  onRunSync(isFast: boolean): void;
};
