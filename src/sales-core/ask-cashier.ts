import { DialogStore } from '#shared/utils/dialog-store.ts';

/** What only the person at the till can see. */
export type Question = {
  title: string;
  text: string;
  yes: string;
  /** Absent where there is nothing to choose: he only has to have read it. */
  no?: string;
  /** The yes commits to nothing: Enter gives it. */
  isHarmless?: boolean;
  /** What he has to compare, line for line as it was printed. */
  details?: string;
};

type Asked = { question: Question; answer(given: boolean | undefined): void };

/** The questions that wait for the cashier, the first one shown. */
export const questionStore = new DialogStore<{ asked: readonly Asked[] }>({ asked: [] });

/** Nothing while the cashier can't tell. */
export function askCashier(question: Question): Promise<boolean | undefined> {
  return new Promise((resolve) => {
    const asked: Asked = {
      question,
      answer(given) {
        questionStore.setState((state) => ({ asked: state.asked.filter((other) => other !== asked) }));
        resolve(given);
      },
    };
    questionStore.setState((state) => ({ asked: [...state.asked, asked] }));
  });
}
