/*
 * Presses a real button in the browser by pointer and by key, and compares the log lines that come
 * out.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { addLogOutput } from '../logger/logger.ts';
import { actionLogProps, initLogUserActions } from './action-log.ts';

it('logs each press of a marked button once', async () => {
  const lines: unknown[] = [];
  const stopOutput = addLogOutput(({ logger, message }) => lines.push(`${logger} ${message}`));
  const stop = initLogUserActions();
  // The second call must add no listeners, or each press would be logged twice.
  initLogUserActions();
  const { getByRole, container } = await render(
    <button type="button" {...actionLogProps('ShiftUI/Show')} onClick={(event) => event.stopPropagation()}>
      Show
      <svg width="16" height="16" aria-hidden="true">
        <rect width="16" height="16" />
      </svg>
    </button>,
  );
  // The click lands on an SVG shape; the mark is found further up the event's path.
  await userEvent.click(container.querySelector('rect')!);
  getByRole('button').element().focus();
  // Enter also sets off a click, which has no pointer type and is not logged; x is no press.
  await userEvent.keyboard('{Enter}x');
  stop();
  // After the stop a press leaves no line.
  await getByRole('button').click();
  stopOutput();
  expect(lines).toEqual(['BUTTON ShiftUI/Show: click', 'BUTTON ShiftUI/Show: keydown']);
});
