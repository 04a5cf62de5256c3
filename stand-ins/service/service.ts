/*
 * Answers a register's HTTP calls from memory, and beside them a payment page, a support chat and
 * a control address. A call enters `answer`, which serves those side addresses first, records the
 * rest, applies a matching fault and otherwise hands over to `route`, which checks the session and
 * picks a handler. The handlers share the shop, sessions, documents and QR payments that
 * `startService` creates once, and `control` changes faults, features and payments while the
 * server runs.
 */
import { createHash, randomInt, randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { type LogRequest, type RegistrationRequest, ServicePath, type SignInRequest } from '#api/contract.ts';
import { type Answer, type Call, startJsonServer } from '../json-server.ts';
import type { MarkedCodes } from '../marking/marked-codes.ts';
import { Documents } from './documents.ts';
import { NOT_SIGNED_IN, refusal } from './errors.ts';
import { now } from './list.ts';
import { recalculate } from './loyalty.ts';
import { drawPicture, isPicture } from './pictures.ts';
import { ACCOUNTS, Sessions } from './sessions.ts';
import { createShop, welcomePoints } from './shop.ts';

const API = '/api/posap/1.0/';
const TWO_WEEKS = 14 * 86_400_000;

/** How the next requests are answered in place of the usual way. */
export type Fault = {
  /** The beginning of the paths that it meets; all when absent. */
  path?: string;
  /** How many requests it meets; for good when absent. */
  times?: number;
  /** Milliseconds before the answer, whichever it is; other faults end the wait. */
  delay?: number;
  /** "lost": the service does its work and the answer never arrives. */
  fault?: 'silence' | 'drop' | 'lost';
  /**
   * Alone it gives an answer without a body. Together with `code` it is the status of the refusal,
   * 412 when absent.
   */
  status?: number;
  /**
   * Makes the answer a refusal in the service's form, and goes before `body` when both are set.
   */
  code?: number;
  error?: string;
  /** What the answer holds; a text is some web page's. */
  body?: unknown;
};

/**
 * The amount is in kopecks. A payment stays IN_PROGRESS until its page is opened or `control` sets
 * another status.
 */
type QrPayment = { paymentId: string; amount: number; status: 'IN_PROGRESS' | 'SUCCESS' | 'REJECTED' };

/** What POST /control takes. */
export type Control = {
  /** In place of the faults so far. */
  faults?: Fault[];
  /** Every token issued until now is refused. */
  expireTokens?: boolean;
  /**
   * Ignored when no payment has this id.
   */
  qr?: Pick<QrPayment, 'paymentId' | 'status'>;
  /** Beside those that are always told: `{ "saleDebt": { "active": false } }`. */
  features?: Record<string, { active: boolean }>;
  /** Customers confirm by a code that they join the bonus programme, and that their points are spent. */
  confirmBySms?: boolean;
};

type Request = {
  path: string;
  params: Record<string, string>;
  // biome-ignore lint/suspicious/noExplicitAny: a stand-in reads what the register sent as it comes
  body: any;
  username: string;
};

/** The paths whose documents are kept once. */
const DOCUMENT_PATHS: string[] = [
  ServicePath.sale,
  ServicePath.salesReturn,
  ServicePath.openShift,
  ServicePath.closeShift,
  ServicePath.cashIn,
  ServicePath.cashOut,
  ServicePath.advancePayment,
  ServicePath.debtRepayment,
  'retailaudit',
  ServicePath.tapConnect,
];

/** The service with its sample account, on this workstation. */
export async function startService({
  port = 0,
  goodsCount,
  country,
  cashierCount,
  markedCodes,
}: {
  port?: number;
  goodsCount?: number;
  /** Where the shop sells: all but "ru" have other taxes. */
  country?: string;
  cashierCount?: number;
  markedCodes?: MarkedCodes;
} = {}) {
  let faults: Fault[] = [];
  let confirmBySms = false;
  let features: Control['features'] = {};
  const sessions = new Sessions();
  const requests: { name: string; body: unknown; username?: string }[] = [];
  const qrPayments = new Map<string, QrPayment>();
  // The plain codes can be read here, because the register receives nothing but their hash.
  const sentCodes: string[] = [];
  const logs: LogRequest[] = [];
  const chats = { visitors: [] as unknown[], opened: [] as URLSearchParams[] };
  const registrations: RegistrationRequest[] = [];

  // The server starts before the shop is built, since the addresses of the pictures need the port
  // that it really got.
  const server = await startJsonServer((call) => answer(call), port);
  // By this name the register speaks plain HTTP.
  const host = `localhost:${new URL(server.url).port}`;
  const shop = createShop({
    apiUrl: `http://${host}${API.slice(0, -1)}`,
    goodsCount,
    cashierCount,
    country,
  });
  const documents = new Documents(shop, markedCodes);

  function sendCode(): Answer {
    // The upper bound is exclusive, so the code runs from 1000 to 9999 and has four digits without
    // padding.
    const code = String(randomInt(1000, 10_000));
    sentCodes.push(code);
    return {
      body: {
        verificationCode: createHash('sha512').update(code).digest('hex'),
        timeForRepeat: 30,
        messageForCashier: 'Введите код, отправленный покупателю',
      },
    };
  }

  // The keys are method and path, the path without the API prefix, query or trailing slash.
  // `route` has checked the session before a handler runs, and paths in `DOCUMENT_PATHS` sent by
  // other methods than GET don't get this far.
  const routes: Record<string, (request: Request) => Answer> = {
    // The new token carries the store's id. The one from signing in has none, and the store
    // settings are refused until the register uses this one.
    [`POST ${ServicePath.attach}`]: ({ body, username }) =>
      shop.stores.some(({ id }) => id === body.storeId)
        ? { body: sessions.issue(username, body.storeId) }
        : refusal(412, 1021, 'Точка продаж не найдена'),
    [`GET ${ServicePath.stores}`]: () => {
      const rows = shop.stores.map(({ settings: _, ...store }) => store);
      return { body: { meta: { size: rows.length, limit: rows.length, moment: now() }, rows } };
    },
    // The features set through `control` are spread last, so they can also switch the two fixed
    // ones.
    [`GET ${ServicePath.configuration}`]: () => ({
      headers: { 'x-dravik-content-region': ` ${country ?? 'ru'} ` },
      body: { marking__ru: { active: true }, onlineFiscalization: { active: false }, ...features },
    }),
    [`GET ${ServicePath.folders}`]: ({ params }) => ({ body: shop.folders.page(params) }),
    [`GET ${ServicePath.assortment}`]: ({ params }) => ({ body: shop.goods.page(params) }),
    [`GET ${ServicePath.cashiers}`]: ({ params }) => ({ body: shop.cashiers.page(params) }),
    [`GET ${ServicePath.discounts}`]: ({ params }) => ({ body: shop.discounts.page(params) }),
    [`GET ${ServicePath.customerOrders}`]: ({ params }) => ({ body: shop.orders.page(params) }),
    // Both moments are texts of the same fixed form, so comparing them as texts compares the
    // times. Without `updatedFrom` the age limit does not apply.
    [`GET ${ServicePath.counterparties}`]: ({ params }) =>
      params.updatedFrom !== undefined && params.updatedFrom < now(TWO_WEEKS)
        ? refusal(412, 68_000, "Параметр 'updatedFrom' более 14 дней назад. Необходимо выполнить полную синхронизацию")
        : { body: shop.customers.page(params) },
    [`POST ${ServicePath.counterparties}`]: ({ body }) => {
      if (confirmBySms && body.statusCheck !== 'CHECKED')
        return refusal(412, 28_001, 'Подтвердите номер телефона покупателя');
      const id: string = body.syncId ?? body.meta?.id ?? body.id;
      // A second arrival makes no second customer, nor does it take his points.
      if (!shop.customers.get(id)) {
        // The id, meta and bonus follow the spread of the body, so a register can't bring its own
        // points for a new customer.
        shop.customers.put({ ...body, id, meta: { type: 'counterparty', id, idType: 'sync' }, bonus: welcomePoints() });
      }
      // The kept row is returned rather than the body that came, so a repeat sees the customer's
      // present points.
      return { body: shop.customers.get(id) };
    },
    [`POST ${ServicePath.recalculate}`]: ({ body }) => {
      const customer = shop.customers.get(body.counterpartyId);
      return customer
        ? { body: recalculate(body, customer, confirmBySms, (goodId) => shop.discountOn(goodId, customer.id)) }
        : refusal(412, 1021, 'Покупатель не найден');
    },
    'GET legalinformation': () => {
      const { organization, address } = shop.stores[0]!.settings;
      return { body: { legalTitle: organization.name, inn: organization.inn, address } };
    },
    'GET giftcard': ({ params }) => {
      const card = shop.giftCards.get(params.name ?? '');
      return card ? { body: card } : refusal(412, 1021, 'Подарочная карта не найдена');
    },
    'POST payment/qr': ({ body }) => {
      const paymentId = randomUUID();
      qrPayments.set(paymentId, { paymentId, amount: body.amount, status: 'IN_PROGRESS' });
      return { body: { paymentId, data: `http://${host}/pay/${paymentId}`, acquiringType: 'SBP' } };
    },
    'GET payment/qr/state': ({ params }) => {
      const payment = qrPayments.get(params.paymentId ?? '');
      if (!payment) return refusal(412, 1021, 'Платёж не найден');
      return { body: { status: payment.status, externalOperationId: `qr-${payment.paymentId}`, authCode: '000' } };
    },
    'POST payment/qr/cancel': ({ body }) => {
      // A paid payment can't be cancelled. An unknown one is answered with 204 like a pending one,
      // so cancelling twice does no harm.
      if (qrPayments.get(body.paymentId)?.status === 'SUCCESS') return refusal(412, 1021, 'Платёж уже проведён');
      qrPayments.delete(body.paymentId);
      return { status: 204 };
    },
    'POST rpc/retaildemand/verify': sendCode,
    'POST rpc/counterparty/verify': sendCode,
    'POST rpc/subscribesync': () => ({ body: {} }),
    'POST rpc/marks/check': ({ body }) => ({ body: { marks: body.marks ?? [], status: 'OK' } }),
    'POST rpc/marks/log': () => ({ body: {} }),
    [`POST ${ServicePath.logs}`]: ({ body }) => {
      logs.push(body);
      return { body: {} };
    },
    'POST analytics': () => ({ body: {} }),
    'HEAD cheque/fiscal-api-definition': () => ({}),
  };

  function signIn({ username, password }: SignInRequest): Answer {
    const account = ACCOUNTS.find((known) => known.username === username && known.password === password);
    return account ? { body: sessions.issue(username) } : refusal(401, 12017, 'Неверное имя пользователя или пароль');
  }

  function registerShop(request: RegistrationRequest): Answer {
    if (registrations.some(({ email }) => email === request.email)) {
      return refusal(412, 12_030, 'Магазин с такой почтой уже зарегистрирован');
    }
    registrations.push(request);
    return { body: {} };
  }

  function route({ name, headers, body }: Call): Answer {
    const [method, url = ''] = name.split(' ');
    const { pathname, searchParams } = new URL(url, server.url);
    // The prefix is cut by length alone, which relies on `answer` having checked that it is there.
    // "/api/posap/1.0/picture/tea/3/" becomes "picture/tea/3".
    const path = pathname.slice(API.length).replace(/\/$/, '');
    const [, picture, colour] = /^picture\/(\w+)\/(\d+)$/.exec(path) ?? [];
    // Pictures are served before the session check, so they load without a token. An unknown
    // picture name goes on to the checks below.
    if (picture && isPicture(picture)) {
      return { headers: { 'Content-Type': 'image/svg+xml' }, body: drawPicture(picture, Number(colour)) };
    }
    // Signing in and registering must come before the session is read, because the caller has no
    // token yet.
    if (path === ServicePath.signIn) return signIn(body);
    if (path === ServicePath.registration) return registerShop(body);
    const session = sessions.read(headers.authorization);
    if (!session) return NOT_SIGNED_IN;
    if (path === ServicePath.storeSettings) {
      const store = shop.stores.find(({ id }) => id === session.storeId);
      return store ? { body: store.settings } : refusal(412, 1022, 'Рабочее место не связано с точкой продаж');
    }
    // Documents are caught before the route table, whichever writing method brought them.
    if (method !== 'GET' && DOCUMENT_PATHS.includes(path)) return { body: documents.keep(path, body) };
    const handler = routes[`${method} ${path}`];
    if (!handler) return refusal(404, 1002, `Неизвестный путь: ${method} ${path}`);
    return handler({ path, params: Object.fromEntries(searchParams), body, username: session.username });
  }

  function takeFault(path: string): Fault | undefined {
    // The first fault in the list that fits is taken, so order matters. One with `times: 2` counts
    // down to 0 and is then passed over; one without `times` is not used up.
    const fault = faults.find((candidate) => path.startsWith(candidate.path ?? '') && candidate.times !== 0);
    if (fault?.times) fault.times--;
    return fault;
  }

  async function hold(fault: Fault, milliseconds: number) {
    // Looks every 20 ms whether the same fault object is still in the list, so a `control` call
    // that replaces the faults ends the wait early. Whatever else the fault asks for is still
    // applied afterwards.
    for (const start = Date.now(); faults.includes(fault) && Date.now() - start < milliseconds; ) await delay(20);
  }

  async function answer(call: Call): Promise<Answer> {
    const [method, url = ''] = call.name.split(' ');
    // The control, payment and chat addresses are answered before the faults are consulted, so a
    // fault that meets all paths can't lock out `control`. They are not recorded in `requests`
    // either.
    if (url === '/control') return { body: method === 'POST' ? control(call.body) : state() };
    if (url.startsWith('/pay/')) return payPage(url.slice('/pay/'.length));
    if (url === '/api/v2/chat/visitor/id') {
      chats.visitors.push(call.body);
      return { body: { data: { id: randomUUID() } } };
    }
    if (url.startsWith('/ru/omnichannel/chat/')) chats.opened.push(new URL(url, server.url).searchParams);
    if (url.startsWith('/ru/omnichannel/chat/')) return page('Чат поддержки', 'Здесь ответил бы сотрудник поддержки.');
    if (!url.startsWith(API)) return { status: 404 };
    const { username } = sessions.read(call.headers.authorization) ?? {};
    requests.push({ name: `${method} ${url.slice(API.length)}`, body: call.body, username });
    // The path still has its query here, unlike the one that `route` works with.
    const fault = takeFault(url.slice(API.length));
    if (fault?.delay) await hold(fault, fault.delay);
    // The work is done and its answer thrown away, so when the register sends the same document
    // again, it is counted as a second arrival.
    if (fault?.fault === 'lost') route(call);
    if (fault?.fault) return fault.fault === 'silence' ? 'silence' : 'drop';
    if (fault?.code) return refusal(fault.status ?? 412, fault.code, fault.error ?? 'Запрос отклонён');
    // Tests for the key and not the value, so an explicit `null` or empty text is sent as the body
    // too.
    if (fault && 'body' in fault) return foreignAnswer(fault);
    // A fault that asked for nothing but a delay ends here in the usual answer.
    return fault?.status ? { status: fault.status } : route(call);
  }

  /** What the customer's phone opens: he pays by looking at it. */
  function payPage(paymentId: string): Answer {
    const payment = qrPayments.get(paymentId);
    if (!payment) return page('Платёж не найден', 'Попросите у кассира новый код.');
    payment.status = 'SUCCESS';
    return page('Оплачено', `${(payment.amount / 100).toFixed(2)} ₽`);
  }

  function control(change: Control) {
    // What a control call leaves out keeps its value; an empty list is needed to clear the faults.
    faults = change.faults ?? faults;
    confirmBySms = change.confirmBySms ?? confirmBySms;
    features = change.features ?? features;
    if (change.expireTokens) sessions.expire();
    const payment = change.qr && qrPayments.get(change.qr.paymentId);
    // The payment is changed in place, so the register's next question about its state sees the
    // new status.
    if (payment) Object.assign(payment, change.qr);
    return state();
  }

  const state = () => ({
    documents: documents.all(),
    requests,
    qrPayments: [...qrPayments.values()],
    sentCodes,
    faults,
  });

  // The lists and maps are handed out themselves, not as copies, so the caller sees later
  // requests, codes and payments as they come.
  return { ...server, host, shop, documents, requests, qrPayments, sentCodes, logs, chats, registrations, control };
}

const foreignAnswer = ({ status, body }: Fault): Answer =>
  typeof body === 'string' ? { status, headers: { 'Content-Type': 'text/html' }, body } : { status, body };

const page = (title: string, text: string): Answer => ({
  headers: { 'Content-Type': 'text/html; charset=utf-8' },
  body: `<!doctype html><title>${title}</title><body style="font:24px sans-serif;text-align:center;padding-top:20vh"><h1>${title}</h1><p>${text}</p>`,
});
