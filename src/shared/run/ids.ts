import { v5 } from 'uuid';
import { registry } from './registry.ts';
import { testEnv } from './test-env.ts';

const FAKE_NAMESPACE = '1b671a64-40d5-491e-99b0-da01ff1f3341';
const COUNTER = 'fakeUUIDCounter';
/** Only a page has it. */
const { sessionStorage } = globalThis as {
  sessionStorage?: { getItem(key: string): string | null; setItem(key: string, value: string): void };
};
// The sign-out loads the page anew: a sale after it must not take the id of one before.
let fakeCounter = Number(sessionStorage?.getItem(COUNTER) ?? registry.env.INIT_RANDOM_NUMBER) || 1;

/** The next identifier of the fixed sequence of automated UI runs. */
export function nextFakeUUID() {
  fakeCounter += 1;
  sessionStorage?.setItem(COUNTER, String(fakeCounter));
  return v5(String(fakeCounter), FAKE_NAMESPACE);
}

/** A new identifier of an entity, an operation or a request. */
export const appRandomUUID = (): string => (testEnv.IS_UI_TEST ? nextFakeUUID() : crypto.randomUUID());

/** A reference number of a payment operation: 32 hexadecimal characters. */
export const generateRRNString = () => appRandomUUID().replaceAll('-', '');
