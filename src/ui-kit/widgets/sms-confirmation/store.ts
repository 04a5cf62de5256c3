import { createContext, useContext } from 'react';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { sha512 } from '#shared/utils/hash.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/** Seconds. */
const REPEAT_AFTER = 60;
const REQUEST_FAILED = uikitTxt('sms-confirmation.message-code-request-failed');

type SmsAnswer = {
  /** The SHA-512 digest of the code that the customer got. */
  verificationCode: string;
  /** Seconds. */
  timeForRepeat?: number;
  messageForCashier?: string;
};

/** Asks the service to send a code. */
// biome-ignore lint/suspicious/noExplicitAny: whoever makes the store knows what his request takes
export type RequestCode = (data: any) => Promise<SmsAnswer>;

type State = {
  /** The last code compared didn't match. */
  error: boolean;
  verificationCode: string;
  /** Seconds before another code may be asked for. */
  timeForRepeat: number;
  messageForCashier: string;
  timer?: ReturnType<typeof setInterval>;
  /** What the cashier has typed. */
  code: string;
  dataForRepeat?: object;
  /** Why no code was sent. */
  errorMessage?: string;
  isSending: boolean;
};

const START: State = {
  error: false,
  verificationCode: '',
  timeForRepeat: 0,
  messageForCashier: '',
  code: '',
  isSending: false,
};

function reasonOf(failure: unknown): string {
  const { errors } = (failure ?? {}) as { errors?: readonly { error_message?: string; error?: string }[] };
  return errors?.[0]?.error_message || errors?.[0]?.error || REQUEST_FAILED;
}

/** One confirmation by a code that the customer gets. `resetState` is to be called when its screen goes. */
export class SMSConfirmationStore extends DialogStore<State> {
  readonly #onVerify: RequestCode;
  readonly #messageForCashier: string;

  constructor(onVerify: RequestCode, messageForCashier = '') {
    super(START);
    this.#onVerify = onVerify;
    this.#messageForCashier = messageForCashier;
  }

  readonly setCode = (code: string) => this.#change({ code });

  /** Never rejects: the reason of a failure is in the state. */
  readonly onSend = async (data: object): Promise<void> => {
    this.#change({ error: false, errorMessage: undefined, dataForRepeat: data, isSending: true });
    try {
      const { verificationCode, timeForRepeat, messageForCashier } = await this.#onVerify(data);
      this.#change({
        verificationCode,
        timeForRepeat: timeForRepeat || REPEAT_AFTER,
        messageForCashier: messageForCashier || this.#messageForCashier,
      });
      this.startTimer();
    } catch (failure) {
      this.#change({ errorMessage: reasonOf(failure) });
    }
    this.#change({ isSending: false });
  };

  readonly onRepeatSend = (): void => void this.onSend(this.state.dataForRepeat as object);

  readonly verifyCode = async (): Promise<boolean> => {
    const { code, verificationCode } = this.state;
    const isRight = (await sha512(code)) === verificationCode;
    if (!isRight) this.#change({ error: true });
    return isRight;
  };

  startTimer(): void {
    if (this.state.timer) return;
    const timer = setInterval(() => {
      const { timeForRepeat } = this.state;
      if (timeForRepeat === 0) this.endTimer();
      else this.#change({ timeForRepeat: timeForRepeat - 1 });
    }, 1000);
    this.#change({ timer });
  }

  endTimer(): void {
    clearInterval(this.state.timer);
    this.#change({ timer: undefined });
  }

  override resetState(): void {
    this.endTimer();
    super.resetState();
  }

  #change(change: Partial<State>): void {
    this.setState((state) => ({ ...state, ...change }));
  }
}

/** The confirmation of the dialog around. */
export const ConfirmationSMSStoreContext = createContext<SMSConfirmationStore | null>(null);

export function useSMSConfirmation(): SMSConfirmationStore {
  const store = useContext(ConfirmationSMSStoreContext);
  if (!store) throw new Error('ConfirmationSMSStoreContext is empty');
  return store;
}
