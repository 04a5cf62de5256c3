import { NetworkException } from '#receipt/exceptions.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { counterLimit } from '../session/status.ts';

/** While a customer waits for an answer of the service: `leave` goes on without it. */
export const serviceWait = new DialogStore<{ readonly leave?: () => void }>({});

/** The answer, if it comes before the customer's patience ends, or the cashier's; the question itself runs on. */
export function whilePatient<Answer>(answer: Promise<Answer>): Promise<Answer> {
  let leave!: () => void;
  const left = new Promise<never>((_, reject) => {
    leave = () => reject(new NetworkException());
  });
  const timer = setTimeout(leave, counterLimit());
  serviceWait.setState({ leave });
  return Promise.race([answer, left]).finally(() => {
    clearTimeout(timer);
    serviceWait.setState((state) => (state.leave === leave ? {} : state));
  });
}
