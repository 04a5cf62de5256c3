import { signInAnswer, storesAnswer } from '#api/answers.ts';
import { type RegistrationRequest, ServicePath } from '#api/contract.ts';
import { httpClient } from '#api/page/http-client.ts';
import { getRegistrationRegion, type RegistrationForm } from '#screens/shell/registration/index.ts';
import { anything, type Reader } from '#shared/utils/json.ts';
import { keepRegion } from './remote-settings.ts';
import { visit } from './visit.ts';

/** Nothing can be pressed while the service is asked. */
const ANSWER_LIMIT = 20_000;

export const bearer = (token: string) => `Bearer ${token}`;

/** Asks with a token of its own: the shared one signs the requests of the store at work, all the time. */
function ask<Answer>(
  method: 'GET' | 'POST',
  path: string,
  read: Reader<Answer>,
  { token, body }: { token?: string; body?: unknown },
) {
  const headers = token === undefined ? undefined : { Authorization: bearer(token) };
  return httpClient.fetch({ method, path, body, headers }, { signal: visit.end.signal, limit: ANSWER_LIMIT, read });
}

export const checkPassword = (body: { username: string; password: string }) =>
  ask('POST', ServicePath.signIn, signInAnswer, { body });

/** Answers the token that names the store too. */
export async function attach(token: string, storeId: string): Promise<string> {
  return (await ask('POST', ServicePath.attach, signInAnswer, { token, body: { storeId } })).token;
}

export const loadStores = async (token: string) => (await ask('GET', ServicePath.stores, storesAnswer, { token })).rows;

export async function registerAccount(form: RegistrationForm) {
  const body: RegistrationRequest = { ...form, region: getRegistrationRegion(form.country) };
  await ask('POST', ServicePath.registration, anything, { body });
  keepRegion(body.region);
}
