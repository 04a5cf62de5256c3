import { pageOf, counterparty as readCounterparty } from '#api/answers.ts';
import { COUNTER_LIMIT } from '#api/client.ts';
import { type PageParams, type ServiceCounterparty, ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { mayPassLater } from '#api/offline-queue.ts';
import { onlineStatusService } from '#api/page/clients.ts';
import { httpClient } from '#api/page/http-client.ts';
import { counterpartyRow } from '#api/sync/rows.ts';
import type {
  CounterpartyParams,
  FoundCounterparties,
  FoundCounterparty,
} from '#screens/documents/counterparty/index.ts';
import {
  type CounterpartyRecord,
  type DemandCounterparty,
  LocalCounterparty,
  OnlineCounterparty,
} from '#shared/domain/counterparty.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { kopecks } from '#shared/domain/money.ts';
import { localDigits } from '#shared/format/phone.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { joined } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import { isNumber, keepDebts, saveCounterparty } from '#storage/counterparty-dao.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { buyers } from '#storage/page/daos.ts';
import type { AskCashier } from '../ask-cashier.ts';
import { insertDocument } from '../journal/documents.ts';
import type { Journal } from '../journal/journal.ts';
import { counterLimit, isKnownOffline } from '../session/status.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { withPointsLeft } from './points-left.ts';

type Edges = {
  journal: Pick<Journal, 'commit' | 'unsentDebts' | 'unclearDebts' | 'spentPoints'>;
  /** Gives what is on its way to the service a moment to arrive. */
  deliver(): Promise<unknown>;
  /** The discount that belongs to a buyer, in percent. */
  getDiscount: (counterpartyId: string) => number | undefined;
  askCashier: AskCashier;
};

/** Whoever types the whole number means one of a few. */
const MOST_OWNERS = 10;

/** In milliseconds: so long nobody asks for the details of a buyer whom a search has just found. */
const FRESH = 10_000;
const toldAt = new WeakMap<OnlineCounterparty, number>();
export const isFresh = (buyer: OnlineCounterparty) => performance.now() - (toldAt.get(buyer) ?? -FRESH) < FRESH;

function toOnline(row: ServiceCounterparty): OnlineCounterparty {
  const buyer = new OnlineCounterparty({ ...row, id: createId(row.meta.idType, row.id, 'Counterparty') }, row);
  toldAt.set(buyer, performance.now());
  return buyer;
}

/** What the service finds him by: a name may fill more than the first page. */
export const soughtBy = ({ phone, discountCardNumber, name }: CounterpartyRecord) =>
  phone || discountCardNumber || name;

/** Enter takes the first of the list: a surname that was typed is nobody's patronymic. */
function beginsWith(search: string) {
  const plain = (text: string) => text.trim().toLowerCase().replaceAll('ё', 'е');
  const sought = plain(search);
  return (name: string) => plain(name).startsWith(sought);
}

/** The service's refusal as the screens read it. */
const toRefusal = (failure: unknown) =>
  failure instanceof DravikError
    ? Object.assign(failure, {
        coreMessages: () => failure.errors.map(({ error }) => error),
        coreCodes: () => failure.errors.map(({ code }) => code),
      })
    : failure;

function toRecord(params: CounterpartyParams) {
  const [uuid, name, phone, email, discountCardNumber, description, birthDate, sex] = params;
  const [legalLastName, legalFirstName, legalMiddleName, statusCheck] = params.slice(8);
  const known = { phone, email, discountCardNumber, description, birthDate, sex };
  const fields = { ...known, legalLastName, legalFirstName, legalMiddleName, statusCheck };
  return { syncId: uuid, name: name || phone || email || discountCardNumber, ...withoutEmpty(fields) };
}
const withoutEmpty = (fields: object) => Object.fromEntries(Object.entries(fields).filter(([, text]) => text));

export type CounterpartyManager = Awaited<ReturnType<typeof createCounterpartyManager>>;

/** The store's buyers: the service knows them best, and the register goes on without it. */
export async function createCounterpartyManager({ journal, deliver, getDiscount, askCashier }: Edges) {
  let ownCount = await buyers.countOwn();

  const toFound = (buyer: OnlineCounterparty | LocalCounterparty) => ({
    buyer,
    counterparty: buyer.counterparty as CounterpartyRecord,
    discount: getDiscount(buyer.id),
  });

  const ask = (params: PageParams) =>
    httpClient.fetch(
      { method: 'GET', path: ServicePath.counterparties, params },
      { limit: counterLimit(), read: pageOf<ServiceCounterparty>() },
    );

  /**
   * Who is meant and isn't among those whom the service has found. It may compare telephones as they are written; the
   * register's copy compares digits, and knows how the service writes them. And whoever was made here may not be known there.
   */
  async function findOthers(search: string, found: readonly ServiceCounterparty[]) {
    if (!isNumber(search) && ownCount === 0) return [];
    const { data } = await buyers.search(search, 0, MOST_OWNERS, !isNumber(search));
    const missing = data.filter(({ id }) => !found.some((row) => row.id === parseId(id).uuid));
    return Promise.all(
      missing.map(async (own) => {
        const { rows } = await ask({ search: soughtBy(own) });
        return rows.find(({ id }) => id === parseId(own.id).uuid) ?? new LocalCounterparty(own);
      }),
    );
  }

  async function searchAtService(search: string, offset: number, limit: number, isDelivered = false) {
    // Asked before: what reaches the service meanwhile is known there.
    const [debts, unclear, spent] = await Promise.all([
      journal.unsentDebts(),
      journal.unclearDebts(),
      journal.spentPoints(),
    ]);
    const { meta, rows } = await ask({ search: search || undefined, offset, limit });
    if (!isDelivered && rows.some(({ id }) => id in debts || spent[id])) {
      // It may have counted that already, and its answer be late or lost.
      await deliver();
      return searchAtService(search, offset, limit, true);
    }
    const others = meta.size <= limit ? await findOthers(search, rows) : [];
    const found = [...rows, ...others].map((row): FoundCounterparty => {
      if (row instanceof LocalCounterparty) return toFound(row);
      const known = withPointsLeft(readCounterparty(row, 'counterparty'), spent);
      const own = debts[known.id];
      if (own === undefined) return toFound(toOnline(known));
      const owes = (more: number) => kopecks(Math.max(0, (known.debt ?? 0) + own + more));
      return { ...toFound(toOnline({ ...known, debt: owes(0) })), mostDebt: owes(unclear[known.id] ?? 0) };
    });
    const told = [...rows, ...others].flatMap((row) =>
      row instanceof LocalCounterparty
        ? []
        : { id: createId(row.meta.idType, row.id, 'Counterparty'), debt: row.debt ?? 0 },
    );
    const { sql, params } = keepDebts(told);
    runInBackground(dbBusClient.run(sql, params), 'Долги покупателей не записаны');
    const isMeant = beginsWith(search);
    found.sort(({ counterparty: one }, { counterparty: other }) => {
      return Number(isMeant(other.name)) - Number(isMeant(one.name)) || one.name.localeCompare(other.name);
    });
    return { total: meta.size + others.length, rows: found };
  }

  async function searchHere(text: string, offset: number, limit: number): Promise<FoundCounterparties> {
    const { totalCount, data } = await buyers.search(text, offset, limit);
    return { total: totalCount, rows: data.map((row) => toFound(new LocalCounterparty(row))), isOffline: true };
  }

  /** Who has this telephone already, and is meant: a second one would have neither his debt nor his discount. */
  async function findSame(syncId: string, phone: string): Promise<CounterpartyRecord | undefined> {
    const digits = localDigits(phone);
    if (!digits) return undefined;
    const { data } = await buyers.search(digits, 0, MOST_OWNERS);
    const known = data.find((own) => localDigits(own.phone ?? '') === digits && parseId(own.id).uuid !== syncId);
    const isSame =
      known &&
      (await askCashier({
        title: salePageTxt('buyer.same-phone', { name: known.name }),
        text: salePageTxt('buyer.same-phone-text'),
        yes: salePageTxt('buyer.same-phone-yes'),
        no: salePageTxt('buyer.same-phone-no'),
        usual: 'yes',
        mustBeAnswered: true,
      }));
    return isSame ? known : undefined;
  }

  const lookForService = joined(() => onlineStatusService.checkStatus());
  /** It hasn't answered a search: until it answers one again, nobody waits for it. */
  let isSilent = false;
  const askAgain = joined(async () => {
    await ask({ limit: 1 });
    isSilent = false;
  });

  const tryAgain = () => runInBackground(askAgain(), 'Сервис всё ещё не ищет покупателей');

  async function searchAtBoth(text: string, offset: number, limit: number): Promise<FoundCounterparties> {
    try {
      const found = await searchAtService(text, offset, limit);
      isSilent = false;
      return { ...found, isOffline: false };
    } catch (failure) {
      if (!mayPassLater(failure)) throw failure;
      isSilent = true;
      // One lost answer is no silence.
      tryAgain();
      return searchHere(text, offset, limit);
    }
  }

  /** Nobody waits for a service that is known to be away; when it is back, the next search goes there. */
  function search(text: string, offset: number, limit: number): Promise<FoundCounterparties> {
    const isAway = isKnownOffline();
    if (!isSilent && !isAway) return searchAtBoth(text, offset, limit);
    if (isSilent) tryAgain();
    if (isAway) runInBackground(lookForService(), 'Проверка связи с сервисом не удалась');
    return searchHere(text, offset, limit);
  }

  /** The same buyer with what the service knows of him by now, if it tells that in time: other tills serve him as well. */
  async function rowNow(own: FoundCounterparty): Promise<FoundCounterparty> {
    try {
      const search = searchAtBoth(soughtBy(own.counterparty), 0, MOST_OWNERS);
      const { rows } = await within(counterLimit(), search);
      return rows.find(({ buyer }) => buyer.kind === 'online' && buyer.id === own.buyer.id) ?? own;
    } catch (failure) {
      logger.error('Сервис не рассказал о покупателе', failure);
      return own;
    }
  }

  return {
    search,

    /** Nobody waits for what it knows of a buyer: it hasn't answered just now. */
    isSilent: () => isSilent || isKnownOffline(),

    /** Whose discount card has this number: the register's copy tells it at once. */
    async findByCard(number: string): Promise<LocalCounterparty | undefined> {
      if (!isNumber(number)) return undefined;
      const { data } = await buyers.search(number, 0, MOST_OWNERS);
      const own = data.find(({ discountCardNumber }) => discountCardNumber === number);
      return own && new LocalCounterparty(own);
    },

    rowNow,
    askAbout: async (own: LocalCounterparty): Promise<DemandCounterparty> => (await rowNow(toFound(own))).buyer,

    /** Asks the service first, for only its answer tells whether it wants a code; without it he is told to it later. */
    async create(...params: CounterpartyParams): Promise<OnlineCounterparty | LocalCounterparty> {
      const body = toRecord(params);
      const path = ServicePath.counterparties;
      // Once is enough: with a code from his telephone the same one is created again.
      const same = params[11] === 'UNCHECKED' && (await findSame(body.syncId, params[2]));
      if (same) return new LocalCounterparty(same);
      try {
        const created = await httpClient.fetch(
          { method: 'POST', path, body },
          { limit: COUNTER_LIMIT, read: readCounterparty },
        );
        // The next buyer is searched for there again, and gets his points.
        isSilent = false;
        const { sql, params: values } = saveCounterparty(counterpartyRow(created), true);
        await dbBusClient.run(sql, values);
        return toOnline(created);
      } catch (failure) {
        if (!mayPassLater(failure)) throw toRefusal(failure);
      }
      const id = body.syncId;
      const own = { ...body, id, meta: { type: 'counterparty', id, idType: 'sync' } } as ServiceCounterparty;
      // His sales are told to the service after him.
      await journal.commit(saveCounterparty(counterpartyRow(own), false), insertDocument({ id, type: path, body }));
      ownCount += 1;
      return new LocalCounterparty({ ...own, id: createId('sync', id, 'Counterparty') });
    },

    /** Buyers who were made here and of whom the service hasn't heard. */
    offlineCount: () => ownCount,
    async reload() {
      ownCount = await buyers.countOwn();
    },
  };
}
