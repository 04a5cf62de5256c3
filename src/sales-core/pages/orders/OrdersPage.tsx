import { useEffect, useRef, useState } from 'react';
import type { OrdersState } from '#screens/documents/orders/index.ts';
import { OrdersPage as OrdersView } from '#screens/documents/orders/index.ts';
import { OrdersPage as OrdersByFlag } from '#screens/shell/orders/OrdersPage.tsx';
import { loadPicture } from '../../desk/goods-source.ts';
import { orderNow } from '../../desk/service-orders.ts';
import { Refusal, tellCashier, tellOfReceipt } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import type { PageProps } from '../page-props.ts';
import { type FoundOrders, findOrders } from './find-orders.ts';
import { OrderCodeWindow } from './OrderCodeWindow.tsx';
import { type OpenOrder, openOrder, toDetails, toEntry } from './open-order.ts';
import type { CodeRequest } from './order-codes.ts';
import { sellOrder } from './sell-order.ts';

type Asked = { request: CodeRequest; waiting: string[]; answer: (code?: string) => void };

export function OrdersPage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const [found, setFound] = useState<FoundOrders & { query: string }>();
  const [open, setOpen] = useState<OpenOrder>();
  const [asked, setAsked] = useState<Asked>();
  const search = useRef<AbortController>(undefined);
  const isSelling = useRef(false);
  useEffect(() => () => search.current?.abort(), []);

  async function find(query: string) {
    search.current?.abort();
    const latest = new AbortController();
    search.current = latest;
    const { signal } = latest;
    try {
      setFound({ ...(await findOrders(query, signal)), query });
    } catch (failure) {
      // A newer text is looked for, or the page is gone.
      if (!signal.aborted) tellCashier(failure);
    }
  }

  async function sell(open: OpenOrder) {
    // Its goods may ask for many codes: a second Enter begins nothing.
    if (isSelling.current) return;
    isSelling.current = true;
    try {
      setOpen(undefined);
      const desk = workstation.getDesk();
      // The list may have stood open while another till has sold it. A service that had no list isn't waited for again.
      const order = { ...open.order, ...(found?.isOffline ? undefined : await orderNow(open.order)) };
      // He has left the page meanwhile, and may serve somebody else.
      if (search.current?.signal.aborted) return;
      if (order.isSold) {
        void find(found!.query);
        throw new Refusal(saleTxt('sale.order-sold', { name: order.name }));
      }
      const waiting: string[] = [];
      const leftOut = await sellOrder(await openOrder(order), {
        desk,
        deferred: workstation.deferredReceiptManager,
        canOpenPacks: workstation.context.localSettings.partialDisposalEnabled,
        askCode: (request) => new Promise((answer) => setAsked({ request, waiting, answer })),
      });
      if (leftOut.length > 0) tellOfReceipt({ content: documentTxt('order.left-out', { goods: leftOut.join('; ') }) });
      if (desk.receipt.getState().positions.length === 0) return;
      openPage('DemandPage');
      // Scanned after the last code of the order.
      for (const code of waiting) await desk.scan(code);
    } catch (failure) {
      tellCashier(failure);
    } finally {
      isSelling.current = false;
      setAsked(undefined);
    }
  }

  const state: OrdersState = found
    ? { status: 'ready', orders: found.orders.map(toEntry), query: found.query, offline: found.isOffline }
    : { status: 'loading' };
  const view = {
    state,
    order: open && toDetails(open, documentTxt('order.unknown-goods')),
    hasAlerts,
    loadImage: loadPicture,
    showMainMenu,
    onRunSync,
    onSearch: (query: string) => void find(query),
    onOpenOrder: (index: number) => void openOrder(found!.orders[index]!).then(setOpen, tellCashier),
    onCloseOrder: () => setOpen(undefined),
    onDemand: () => void sell(open!),
  };
  return (
    <>
      {/* The one form that there is stands for both: a flag switched off must not leave an empty screen. */}
      <OrdersByFlag {...view} legacyPage={<OrdersView {...view} />} />
      {asked && (
        <OrderCodeWindow
          request={asked.request}
          context={workstation.context}
          waiting={asked.waiting}
          onCode={asked.answer}
        />
      )}
    </>
  );
}
