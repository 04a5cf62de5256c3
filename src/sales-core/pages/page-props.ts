/** What the main frame gives to each page. */
export type PageProps = {
  /** The menu button shows that something waits for the cashier. */
  hasAlerts: boolean;
  showMainMenu(): void;
  /** Synchronises with the service; fast: only what has changed. */
  onRunSync(isFast: boolean): void;
};
