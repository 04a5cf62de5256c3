import type { MoveAnswer, MoveRequest, RegisterAnswer, SaleEdges } from '#sales-core/sale/play-sale.ts';
import type { LastDocument } from '#sales-core/sale/sale.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { Random } from './random.ts';

/** The end of the program, at any place where it touches the world. */
export class Killed extends Error {}

export interface PaperRecord {
  readonly saleId: string;
  readonly total: Kopecks;
}

export interface Fiscal {
  readonly number: number;
}

/** How much goes wrong: shares of all calls. */
export interface Weather {
  readonly kill: number;
  readonly lose: number;
  readonly refuse: number;
}

/**
 * A terminal, a register and a service that each keep a book of their own.
 * Any of them may do the work and lose the answer, and the program may end before or after each call.
 */
export function createOutside(random: Random) {
  let weather: Weather = { kill: 0, lose: 0, refuse: 0 };
  const moves = new Map<string, { sum: number; times: number }>();
  const paper: (PaperRecord & LastDocument)[] = [];
  const documents = new Map<string, unknown>();

  async function touch<T>(work: () => T, lost: T, refused?: T): Promise<T> {
    if (random.chance(weather.kill)) throw new Killed();
    if (refused !== undefined && random.chance(weather.refuse)) return refused;
    if (random.chance(weather.lose)) return lost;
    const answer = work();
    if (random.chance(weather.kill)) throw new Killed();
    return random.chance(weather.lose) ? lost : answer;
  }

  const last = (): LastDocument => {
    const document = paper.at(-1);
    return document ? { number: document.number, total: document.total } : { number: 0, total: 0 as Kopecks };
  };
  const silent = { kind: 'failed', advice: 'касса не отвечает' } as const;
  const unknown: MoveAnswer = { kind: 'unknown', advice: 'терминал не отвечает' };
  const refused: MoveAnswer = { kind: 'refused', advice: 'отказ' };

  const terminal: SaleEdges<PaperRecord, Fiscal, unknown>['terminal'] = {
    move: ({ id, sum, direction }: MoveRequest) =>
      touch<MoveAnswer>(
        () => {
          const times = (moves.get(id)?.times ?? 0) + 1;
          moves.set(id, { sum: (direction === 'take' ? sum : -sum) * times, times });
          return { kind: 'moved', slip: { referenceNumber: id } };
        },
        unknown,
        refused,
      ),
    ask: ({ id }) =>
      touch<MoveAnswer>(() => (moves.has(id) ? { kind: 'moved', slip: { referenceNumber: id } } : refused), unknown),
  };
  const register: SaleEdges<PaperRecord, Fiscal, unknown>['register'] = {
    prepare: () => touch<RegisterAnswer<LastDocument>>(() => ({ kind: 'answered', value: last() }), silent),
    lastDocument: () => touch<RegisterAnswer<LastDocument>>(() => ({ kind: 'answered', value: last() }), silent),
    print: (record) =>
      touch<RegisterAnswer<Fiscal>>(
        () => {
          paper.push({ ...record, number: last().number + 1 });
          return { kind: 'answered', value: { number: last().number } };
        },
        silent,
        { kind: 'failed', advice: 'нет бумаги' },
      ),
    recall: () => touch<RegisterAnswer<Fiscal>>(() => ({ kind: 'answered', value: { number: last().number } }), silent),
  };

  return {
    terminal,
    register,
    send: (id: string, body: unknown) =>
      touch<'taken' | 'unknown'>(() => {
        documents.set(id, body);
        return 'taken';
      }, 'unknown'),
    /** The cashier reads the slip and the paper, or is too busy to. */
    askCashier: async (question: Parameters<SaleEdges<PaperRecord, Fiscal, unknown>['askCashier']>[0]) => {
      if (random.chance(weather.lose)) return undefined;
      if (question.kind === 'money-moved') return moves.has(question.request.id);
      return paper.some(({ total }) => total === question.total);
    },
    /** The program may end just before or just after a write. */
    async commit<T>(write: () => Promise<T>): Promise<T> {
      if (random.chance(weather.kill)) throw new Killed();
      const answer = await write();
      if (random.chance(weather.kill)) throw new Killed();
      return answer;
    },
    setWeather: (next: Weather) => {
      weather = next;
    },
    books: { moves, paper, documents },
  };
}
export type Outside = ReturnType<typeof createOutside>;
