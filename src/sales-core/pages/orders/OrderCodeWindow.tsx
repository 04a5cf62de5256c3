/*
 * Takes the codes for an order through one queue, whether they are scanned or typed. A loop
 * removes them one at a time, has the current request check them and reports an accepted one
 * through onCode. The parent then passes the next request to the same window, and an effect starts
 * the loop again for the codes still waiting.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { EditorFrame, ProductSummary } from '#screens/sale/receipt-editor/index.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { joined } from '#shared/utils/turns.ts';
import { Input, InputGroup } from '#ui-kit/index.ts';
import { loadPicture } from '../../desk/goods-source.ts';
import type { SaleContext } from '../../desk/receipt-store.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import type { CodeRequest } from './order-codes.ts';

type Props = {
  request: CodeRequest;
  context: SaleContext;
  /** Codes that came faster than they can be checked: the next request goes on with them. */
  waiting: string[];
  /**
   * Called with a code that passed the check, or with nothing when the cashier cancels.
   */
  onCode: (code?: string) => void;
};

/** Asks for the codes of ordered products, scanned or typed, one after the other: it stays open between them. */
export function OrderCodeWindow({ request, context, waiting, onCode }: Props) {
  const { item, number, count } = request;
  const { name, code, article, uom, image } = item.imprint;
  const [typed, setTyped] = useState('');
  const price = toKopecks(item.itemPrice(context));
  // The request that already has its answer. Until the parent passes another, the loop must not
  // take a code for it.
  const answered = useRef<CodeRequest>(undefined);
  function answer(given?: string) {
    answered.current = request;
    setTyped('');
    onCode(given);
  }
  // The loop is created once and would otherwise keep the request and the answer function of the
  // first render.
  const latest = useLatest({ request, answer });
  const [takeWaiting] = useState(() =>
    joined(async () => {
      // With two quick scans, the first answers the request and ends the loop; the second stays in
      // the queue until the next request arrives. A refused code doesn't end it, so the next one
      // is tried for the same request.
      while (waiting.length > 0 && answered.current !== latest.current.request) {
        const given = waiting.shift()!;
        // Both are read before the check is awaited, so an accepted code answers the very request
        // that checked it.
        const { request, answer } = latest.current;
        // In this window the words would go with the next code.
        await request.check(given).then(() => answer(given), tellCashier);
      }
    }),
  );
  const receive = useCallback(
    (given: string) => {
      // The parent's array is changed in place, not copied: OrdersPage scans what is left in it
      // after the order.
      waiting.push(given);
      void takeWaiting();
    },
    [waiting, takeWaiting],
  );
  useEffect(() => receiveScans(receive), [receive]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request goes on with them
  useEffect(() => void takeWaiting(), [request, takeWaiting]);
  return (
    <EditorFrame
      mode="add"
      amount={price}
      canDelete={false}
      submitting={false}
      onCancel={() => answer()}
      onDelete={() => {}}
      onSubmit={() => receive(cyrillicToLatin(typed.trim()))}
    >
      <ProductSummary
        name={name}
        code={code}
        article={article}
        unit={uom}
        price={price}
        imageSrc={image?.miniature}
        loadImage={loadPicture}
        truncateName
      />
      <InputGroup
        key={`${item.id} ${number}`}
        name="order-code"
        label={documentTxt('order.code')}
        description={documentTxt('order.code-of', { number, count })}
        InputComponent={(field) => (
          <Input {...field} inputSize="large" autoFocus dataTestId="mark-input" value={typed} onChange={setTyped} />
        )}
      />
    </EditorFrame>
  );
}
