import { logger } from '#shared/logger/logger.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import { type ComObject, createComObject } from '#shell/node/com.ts';
import { CUSTOMER_LIMIT } from '../../contract.ts';
import type { Values } from '../bus.ts';
import { Param, ResponseCode } from '../codes.ts';

/** No manual of the component was at hand: a real one corrects the names of its members here. */
const MEMBERS = { clear: 'Clear', set: 'SetParam', run: 'Run', get: 'GetParam' };

/** The component's one object: made when it is first needed, and again after it was released. */
export function createServerHolder(create: (name: string) => Promise<ComObject> = createComObject) {
  let held: Promise<ComObject> | undefined;
  return {
    get server() {
      held ??= create('SBRFSRV.Server');
      return held;
    },
    releaseServer() {
      held?.then(
        (object) => object.release(),
        () => {},
      );
      held = undefined;
    },
  };
}

export const SBRFSRVServer = createServerHolder();

export function createComponent(holder: ReturnType<typeof createServerHolder>) {
  const inTurn = oneByOne();

  async function play(server: ComObject, func: number, values: Values) {
    await server.call(MEMBERS.clear);
    for (const [name, value] of Object.entries(values)) await server.call(MEMBERS.set, name, value);
    const code = Number(await server.call(MEMBERS.run, func));
    const told: Values = {};
    for (const name of Object.values(Param)) told[name] = String((await server.call(MEMBERS.get, name)) ?? '');
    return { code, values: told };
  }

  async function run(func: number, values: Values) {
    const server = await holder.server.catch((failure) => {
      logger.error('Компонент пинпада не запущен', failure);
      holder.releaseServer();
    });
    if (!server) return { code: ResponseCode.ПинпадНеПодключен, values: {} };
    try {
      return await within(CUSTOMER_LIMIT, play(server, func, values));
    } catch (failure) {
      // It would hold up every later one.
      holder.releaseServer();
      throw failure;
    }
  }

  return {
    /** One function at a time: its parameters stand in the component until it has ended. */
    run: (func: number, values: Values) => inTurn(() => run(func, values)),
    release: () => holder.releaseServer(),
  };
}
