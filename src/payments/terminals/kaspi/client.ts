import { KaspiError } from '#shared/errors/application-exceptions.ts';
import { isBadMoment } from '#shared/utils/request-errors.ts';
import { within } from '#shared/utils/within.ts';
import { unknownCertificateOf } from '#shell/http.ts';
import { asRefusal, isRefusal } from '../contract.ts';
import { logExchange } from '../exchange.ts';
import { pinpadDeviceTxt } from '../texts.ts';
import type { KaspiStorage } from './storage.ts';

/** What the client needs of the page around it. */
export interface KaspiEdges {
  /** `certificate`: by its fingerprint, the one that this terminal has shown when it was connected. */
  readonly send: typeof fetch & ((url: string, init: RequestInit & { certificate?: string }) => Promise<Response>);
  /** Keeps the refresh token from everybody but this user of this workstation. */
  protect(text: { secret: string }): Promise<string>;
  reveal(protectedText: string): Promise<string>;
}

export interface KaspiTokens {
  readonly accessToken: string;
  readonly refreshToken?: string;
}

interface KaspiDeviceInfo {
  readonly terminalId?: string;
  readonly posNum?: string;
  readonly serialNum?: string;
}

interface KaspiAnswer {
  readonly data?: unknown;
  readonly statusCode?: number | string;
  readonly errorText?: string;
}

const UNAUTHORIZED = 401;
/** Somebody may have to confirm the register on the terminal. */
export const CONNECT_LIMIT = 60_000;

/** The terminal takes a refresh token once: whoever needs an access token meanwhile waits for the same renewal. */
let renewal: Promise<string | undefined> | undefined;

const getErrorMessage = (status: number, statusCode: KaspiAnswer['statusCode'], errorText: string | undefined) =>
  errorText || pinpadDeviceTxt('pinpad.error-answer', { code: statusCode ?? status });

/** The terminal has let the register in, and refuses this very call in its own words. */
export function isAnswer(failure: unknown): boolean {
  const { status } = failure as { status?: number };
  return isRefusal(failure) && status !== undefined && status !== UNAUTHORIZED;
}

const pathOf = (operation: string, values: Record<string, string | number | boolean>) =>
  `${operation}?${Object.entries(values)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&')}`;

/** Speaks to a Kaspi terminal on the shop's network. */
export class KaspiClient {
  readonly kaspiStorage: KaspiStorage;
  accessToken: string | undefined;
  readonly #edges: KaspiEdges;

  constructor(kaspiStorage: KaspiStorage, edges: KaspiEdges) {
    this.kaspiStorage = kaspiStorage;
    this.#edges = edges;
  }

  /** What follows the words that it can't be reached: a router may have given it another address. */
  where(): string {
    const { ipAddress: address } = this.kaspiStorage;
    return address ? `. ${pinpadDeviceTxt('kaspi-client.address', { address })}` : '';
  }

  register(name: string) {
    this.kaspiStorage.refreshToken = undefined;
    return this.#askForTokens(pathOf('register', { name }));
  }

  async revoke(name: string, refreshToken: string) {
    try {
      return await this.#askForTokens(pathOf('revoke', { name, refreshToken }));
    } catch (failure) {
      // The terminal knows this token no more.
      if ((failure as { status?: number }).status === UNAUTHORIZED) this.kaspiStorage.refreshToken = undefined;
      throw failure;
    }
  }

  getDeviceInfo() {
    return this.get<KaspiDeviceInfo>('deviceinfo', false);
  }

  payment(amount: number, owncheque = false) {
    return this.get(pathOf('payment', { amount, owncheque }), false);
  }

  refund(amount: number, method: string, transactionId: string, owncheque = false) {
    return this.get(pathOf('refund', { amount, method, transactionId, owncheque }), false);
  }

  status(processId: string) {
    return this.get(pathOf('status', { processId }), false);
  }

  actualize(processId: string) {
    return this.get(pathOf('actualize', { processId }), false);
  }

  /** Registers this register anew under its stored name. */
  async registration() {
    const { accessToken, refreshToken } = await this.register(this.kaspiStorage.kassaName ?? '');
    await this.updateTokens(accessToken, refreshToken);
  }

  async updateToken() {
    renewal ??= within(CONNECT_LIMIT, this.#renew()).finally(() => {
      renewal = undefined;
    });
    this.accessToken = await renewal;
  }

  async updateTokens(access: string, refresh: string | undefined) {
    this.accessToken = access;
    this.kaspiStorage.refreshToken = refresh && (await this.#edges.protect({ secret: refresh }));
  }

  /** The one request behind all operations; `register` for those that go without an access token. */
  async get<Data = unknown>(url: string, register: boolean, isRepeated = false): Promise<Data> {
    try {
      const { ipAddress, certificate } = this.kaspiStorage;
      if (!ipAddress) throw asRefusal(new KaspiError(pinpadDeviceTxt('kaspi-client.connection-error-message')));
      if (!register && !this.accessToken) {
        // What was to be asked has not been sent, nor will it be, however late the terminal lets the register in.
        await this.updateToken().catch((cause) => {
          const text =
            cause instanceof KaspiError
              ? cause.message
              : pinpadDeviceTxt('kaspi-client.connection-error-message') + this.where();
          throw asRefusal(new KaspiError(text, { cause }));
        });
      }
      const token = this.accessToken;
      const headers = register ? undefined : { accesstoken: token ?? '' };
      const answer = await this.#edges.send(`https://${ipAddress}:8080/v2/${url}`, { headers, certificate });
      const told = (await answer.json()) as KaspiAnswer;
      logExchange(`Kaspi ${url}`, { status: answer.status, errorText: told.errorText, answer: told.data });
      if (answer.ok && !('errorText' in told)) return told.data as Data;
      if (answer.status === UNAUTHORIZED && !isRepeated) {
        // Another call may have renewed it since.
        if (this.accessToken === token) this.accessToken = undefined;
        return await this.get<Data>(url, register, true);
      }
      const text = getErrorMessage(answer.status, told.statusCode, told.errorText);
      const failure = Object.assign(new KaspiError(text), { status: answer.status });
      // Its own word why it doesn't begin, unless it is in trouble or something in between speaks.
      throw told.errorText && !isBadMoment(answer.status) ? asRefusal(failure) : failure;
    } catch (failure) {
      if (failure instanceof KaspiError) throw failure;
      logExchange(`Kaspi ${url}`, { error: failure });
      const isStranger = unknownCertificateOf(failure) !== undefined;
      const text = isStranger
        ? pinpadDeviceTxt('pinpad.unknown-certificate')
        : pinpadDeviceTxt('kaspi-client.connection-error-message') + this.where();
      throw new KaspiError(text, { cause: failure });
    }
  }

  async #askForTokens(url: string): Promise<KaspiTokens> {
    const tokens = await this.get<Partial<KaspiTokens> | null | undefined>(url, true);
    // Something else may listen at that address, and answer in JSON as well.
    if (!tokens?.accessToken) throw new KaspiError(pinpadDeviceTxt('kaspi-client.connection-error-message'));
    return { ...tokens, accessToken: tokens.accessToken };
  }

  async #renew() {
    const { kassaName = '', refreshToken } = this.kaspiStorage;
    // One that was protected for another user can't be read: the register introduces itself again.
    const known = refreshToken && (await this.#edges.reveal(refreshToken).catch(() => ''));
    const tokens = known
      ? await this.revoke(kassaName, known).catch((failure) => {
          // So does one whose token the terminal has forgotten, as after its own restart.
          if (this.kaspiStorage.refreshToken) throw failure;
        })
      : undefined;
    if (tokens) await this.updateTokens(tokens.accessToken, tokens.refreshToken);
    else await this.registration();
    return this.accessToken;
  }
}
