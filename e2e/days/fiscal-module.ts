/*
 * Lets the simulated fiscal module take the place of a register, behind the same send function
 * that the till uses for one. Each operation goes through the real Epos client down to a fetch,
 * and there reach decides what becomes of the request. The module and its receipts belong to
 * openFiscalModule, not to a connection, so they survive a restart of the program. The sums it
 * gives out at the end are for comparing its receipts with the journal.
 */
import type { FiscalOperationName } from '#fiscal/operations.ts';
import { eposOperations } from '#fiscal/page/epos/bus.ts';
import { UzEposApiClient, UzEposHttpClient } from '#fiscal/page/epos/client.ts';
import { UzEposFiscalApiClient } from '#fiscal/page/epos/receipt.ts';
import { nameOfPayType } from '#payments/model/eps.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import type { SendToRegister } from '#sales-core/till/register/fr-driver-manager.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { PayType } from '#shared/domain/receipt-rules.ts';
import { formatPrice } from '#shared/format/price.ts';
import { createEposModule } from '../../stand-ins/epos/module.ts';

/**
 * Settles one request: do the work, lose it as a failed fetch, or refuse it with an error body.
 */
type Reach = <T>(work: () => T | Promise<T>, lose: () => T, refuse: () => T) => Promise<T>;

/** The fiscal module of Uzbekistan in the place of a register: whatever goes wrong does so on the line to it. */
export function openFiscalModule(showReceipt: (question: string) => void) {
  const module = createEposModule();
  const { receipts } = module;

  const connect = (reach: Reach): SendToRegister => {
    const answer = (body: object) => new Response(JSON.stringify(body));
    const send: typeof fetch = (_, init) => {
      const work = () => {
        const count = receipts.length;
        const reply = module.serve({ name: 'POST /uzpos', headers: {}, body: JSON.parse(String(init?.body)) });
        if (typeof reply === 'string') throw new Error(reply);
        // Only a request that has added a receipt shows one; any other reply leaves the cashier's
        // view as it was.
        if (receipts.length > count) {
          const { method, sum, payType } = receipts.at(-1)!;
          const isReturn = method.startsWith('refund');
          const app = nameOfPayType(payType as PayType | undefined);
          const inApp = isReturn ? 'app.was-returned' : 'app.was-paid';
          const onPaper = isReturn ? 'receipt.was-return-printed' : 'receipt.was-printed';
          // A receipt paid through an application is told by the application's name; without a
          // name the wording for paper is used.
          showReceipt(saleTxt(app ? inApp : onPaper, { app, sum: formatPrice(kopecks(sum)) }));
        }
        return answer(reply.body as object);
      };
      const lose = () => {
        throw new TypeError('Failed to fetch');
      };
      return reach(work, lose, () => answer({ error: true, message: 'Произошла системная ошибка' }));
    };
    const operations = eposOperations(new UzEposFiscalApiClient(new UzEposApiClient(new UzEposHttpClient(send))));
    return (async (name: FiscalOperationName, ...payload: unknown[]) => {
      // From here on the cashier sees whether a new receipt comes out.
      if (name === 'receipt') showReceipt('');
      return (operations[name] as (...payload: unknown[]) => unknown)(...payload);
    }) as SendToRegister;
  };

  const signed = (isReturn: boolean, sum: number) => (isReturn ? -sum : sum);
  return {
    connect,
    /** Sums as they were registered, returns below zero; and what the applications have paid. */
    registered: () => receipts.map(({ method, sum }) => String(signed(method.startsWith('refund'), sum))),
    claimed: (sales: readonly Sale[]) =>
      sales.flatMap(({ direction, receipts: printed }) =>
        printed.map(({ state, total }) =>
          state.kind === 'printed' ? String(signed(direction === 'return', total)) : 'not printed',
        ),
      ),
    paidByApp: () =>
      receipts
        .filter(({ payType }) => payType !== undefined)
        .reduce((total, { method, sum }) => total + signed(method === 'refundEPS', sum), 0),
  };
}
