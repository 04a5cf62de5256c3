import { createHmac } from 'node:crypto';
import { idOf } from './shop.ts';

export const ACCOUNTS = [
  { username: 'demo', password: 'demo' },
  { username: 'second', password: 'second' },
].map((account) => ({ ...account, accountId: idOf(`account ${account.username}`) }));

type Session = { username: string; issued: number; storeId?: string };

const sign = (text: string) => createHmac('sha256', 'stand-in').update(text).digest('base64url');

/** Signed tokens that nobody has to remember: a saved sign-in outlives a restart of the service. */
export class Sessions {
  #expiredBefore = 0;

  issue(username: string, storeId?: string) {
    const text = Buffer.from(JSON.stringify({ username, storeId, issued: Date.now() })).toString('base64url');
    const { accountId } = ACCOUNTS.find((account) => account.username === username)!;
    return { token: `${text}.${sign(text)}`, accountId, uid: `${username}@udoma` };
  }

  /** The session that a request's authorisation names, if it still counts. */
  read(authorization = ''): Session | undefined {
    const [text = '', signature] = authorization.replace(/^Bearer /, '').split('.');
    if (signature !== sign(text)) return undefined;
    const session = JSON.parse(Buffer.from(text, 'base64url').toString()) as Session;
    return session.issued > this.#expiredBefore ? session : undefined;
  }

  expire() {
    this.#expiredBefore = Date.now();
  }
}
