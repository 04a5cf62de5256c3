import type { Kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { tellAnswered, tellAsked, type Why } from './journal/tell-doubt.ts';

/** What only the person at the till can see. */
export type Question = {
  title: string;
  text: string;
  yes: string;
  /** Absent where there is nothing to choose: he only has to have read it, and Enter says so. */
  no?: string;
  /** What Enter answers. "no": the yes can't be undone, and is red. Absent: either may be right, and Enter answers nothing. */
  usual?: 'yes' | 'no';
  /** What he has to compare, line for line as it was printed. */
  details?: string;
  /** Its yes gives money away. */
  isMoneyOut?: boolean;
  /** It is about somebody's money: the window stays until he has answered. */
  mustBeAnswered?: true;
  /** Of a sum: less can't be meant. */
  least?: Kopecks;
  /** It can wait: all of these stand in one window, a row each. */
  isListed?: boolean;
  /** It belongs to the answer that he has just given: no other question comes between. */
  isFollowUp?: true;
  why?: Why;
};

/** About somebody's money: the log must tell why it was asked. */
export type MoneyQuestion = Question & { why: Why };

export type Asked = { readonly id: string; readonly question: Question } & (
  | { readonly kind: 'choice'; answer(given: boolean | undefined): void }
  | { readonly kind: 'sum'; answer(given: Kopecks | undefined): void }
);

/** The questions that wait for the cashier, the first one shown. */
export const questionStore = new DialogStore<{ asked: readonly Asked[] }>({ asked: [] });

/** Settles when the cashier has answered everything, and each answer has reached whoever asked. */
export async function untilAnswered(): Promise<void> {
  while (questionStore.state.asked.length > 0) {
    await new Promise<void>((resolve) => {
      const stop = questionStore.$state.updates.watch(({ asked }) => {
        if (asked.length > 0) return;
        stop();
        setTimeout(resolve);
      });
    });
  }
}

/** As he has read it: later it tells what he went by. */
function wordOf({ yes, no }: Question, given: boolean | Kopecks | undefined) {
  if (typeof given === 'number') return formatPrice(given);
  return given === undefined ? 'без ответа' : given ? yes : no;
}

function ask<Answer extends boolean | Kopecks>(
  question: Question,
  show: (answer: (given: Answer | undefined) => void) => Asked,
  withdrawn?: AbortSignal,
): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    tellAsked(question.title, question.why);
    const asked = show((given) => {
      withdrawn?.removeEventListener('abort', withdraw);
      tellAnswered(question.title, wordOf(question, given), question.why);
      questionStore.setState((state) => ({ asked: state.asked.filter((other) => other !== asked) }));
      resolve(given);
    });
    questionStore.setState((state) => ({
      asked: question.isFollowUp ? [asked, ...state.asked] : [...state.asked, asked],
    }));
    const withdraw = () => asked.answer(undefined);
    withdrawn?.addEventListener('abort', withdraw, { once: true });
    if (withdrawn?.aborted) withdraw();
  });
}

/** Nothing while the cashier can't tell, or when the question is `withdrawn`. */
export const askCashier = (question: Question, withdrawn?: AbortSignal) =>
  ask<boolean>(question, (answer) => ({ id: appRandomUUID(), kind: 'choice', question, answer }), withdrawn);

/** A sum of money that he counts. */
export const askSum = (question: Question) =>
  ask<Kopecks>(question, (answer) => ({ id: appRandomUUID(), kind: 'sum', question, answer }));

export type AskCashier = typeof askCashier;

export type AskAboutMoney = (question: MoneyQuestion, withdrawn?: AbortSignal) => Promise<boolean | undefined>;
