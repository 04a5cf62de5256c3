/*
 * Drives `createWaitingGoods` through changes of turn and checks the fate with which each waiting
 * product settles. The tests play the cashier by answering through the shared `questionStore`, so
 * no question may be left in it for the next test. Changing `turn` alone does nothing; `look` has
 * to be called for the goods to notice.
 */
import { expect, test, vi } from 'vitest';
import { questionStore } from '../ask-cashier.ts';
import { createWaitingGoods, type Fate, type Turn } from './waiting-goods.ts';

/**
 * The names are found asynchronously before the question is put, so it is not there yet when
 * `look` returns.
 */
const unanswered = async () => {
  await vi.waitFor(() => expect(questionStore.state.asked).toHaveLength(1));
  return questionStore.state.asked[0] as { question: { text: string }; answer(given: boolean): void };
};

test('goods that nobody has claimed leave with the shift; those of the next customer stay', async () => {
  let turn: Turn = 'unpaid';
  const goods = createWaitingGoods(() => turn);
  const wait = () =>
    goods.wait(
      async () => 'Хлеб',
      async () => false,
    );
  const promised = wait();
  goods.look();
  (await unanswered()).answer(false);
  await vi.waitFor(() => expect(goods.isAsking()).toBe(false));
  expect(goods.prepareLeaving()).toBeUndefined();
  turn = 'busy';
  // Added after the cashier's answer, so it is promised to nobody and is all that `prepareLeaving`
  // lets go.
  const unclaimed = wait();
  goods.prepareLeaving()!();
  turn = 'next';
  goods.look();
  expect(await Promise.all([promised, unclaimed])).toEqual(['kept', 'left']);
});

// A string sets the turn and calls `look`; a boolean answers the open question.
test.each<[string, (Turn | boolean)[], Fate]>([
  ['paid', ['next'], 'next'],
  ['not paid, and the same customer wants it', ['unpaid', true], 'this'],
  ['not paid, and the next one wants it, whoever pays how often', ['unpaid', false, 'busy', 'unpaid', 'next'], 'kept'],
  ['paid after all, while the cashier was asked', ['unpaid', 'busy', 'next'], 'next'],
  ['not paid twice, and only the second question is answered', ['unpaid', 'busy', 'unpaid', true], 'this'],
  ['held up, then paid', ['held', 'next'], 'kept'],
])('what was scanned during a payment: %s', async (_name, steps, fate) => {
  let turn: Turn = 'busy';
  const goods = createWaitingGoods(() => turn);
  const fates = ['Хлеб', 'Спички', 'Хлеб'].map((name) =>
    goods.wait(
      async () => name,
      async () => false,
    ),
  );
  for (const step of steps) {
    if (typeof step === 'boolean') {
      const { question, answer } = await unanswered();
      // Three waiting products give two lines, because equal names are counted together.
      expect(question.text).toContain('2 × Хлеб\n1 × Спички');
      answer(step);
    } else {
      turn = step;
      goods.look();
    }
    // Whatever follows from it.
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(await Promise.all(fates)).toEqual([fate, fate, fate]);
  expect([goods.isEmpty(), questionStore.state.asked]).toEqual([true, []]);
});
