/*
 * Walks through the lesson in a real browser with the keyboard and one click, then mounts it a
 * second time to see that the stores were reset.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tutorial } from './Tutorial.tsx';

it('goes by Enter alone, one step a press, tells its end once, and begins anew', async () => {
  const onClose = vi.fn();
  const lesson = await render(<Tutorial onClose={onClose} />);
  const title = page.getByTestId('tutorial-header');
  await expect.element(title).toHaveTextContent('Найдите товар');
  // Holds Enter for three keydowns before letting go. The repeats must not count, so the lesson
  // stands at the second step.
  await userEvent.keyboard('{Enter>3/}');
  await expect.element(title).toHaveTextContent('Примите оплату');
  await page.getByRole('button', { name: 'Шаг 3 из 4' }).click();
  // Focus may now be on the third step's button, whose own click would choose that step again. The
  // lesson's key handler has to win and go on to the fourth.
  await userEvent.keyboard('{Enter}');
  await expect.element(title).toHaveTextContent('Спросите');
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.element(title).not.toBeInTheDocument();
  await lesson.unmount();
  expect(onClose).toHaveBeenCalledOnce();

  await render(<Tutorial onClose={onClose} />);
  await expect.element(title).toHaveTextContent('Найдите товар');
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByTitle('Escape')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The mock was not cleared: one call comes from the first lesson, the second from this one.
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
});
