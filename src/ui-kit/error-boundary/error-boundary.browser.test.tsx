/*
 * Renders a component that throws inside the boundary, then checks the focused restart button and
 * the logged record. The logger is replaced by a spy, so the record is read from its calls.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { logger } from '#shared/logger/logger.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { ErrorBoundary } from './index.ts';

function Broken(): never {
  throw new Error('нет цены');
}

test('a broken screen gives a way out and one line in the log; what comes later is not shown', async () => {
  updateAppLanguage('ru');
  const log = vi.spyOn(logger, 'log').mockReturnValue();
  // React prints caught errors to the console; this keeps them out of the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { rerender } = await render(
    <ErrorBoundary>
      <Broken />
    </ErrorBoundary>,
  );
  // Healthy content comes in after the failure, and the boundary must go on showing its alert.
  await rerender(<ErrorBoundary>чек</ErrorBoundary>);
  await expect.element(page.getByRole('button', { name: 'Перезапустить кассу' })).toHaveFocus();
  expect(document.body.textContent).not.toContain('чек');
  // Other loggers' records are dropped, so only the boundary's own are counted.
  const records = log.mock.calls.map(([record]) => record).filter((record) => record.logger === 'REACT-TSX');
  expect(records).toEqual([
    {
      logger: 'REACT-TSX',
      moment: expect.any(Number),
      level: 'error',
      message: expect.stringMatching(/^нет цены {3}Component stack: {1,2}at Broken .*$/),
    },
  ]);
});
