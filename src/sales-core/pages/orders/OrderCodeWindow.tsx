import { useEffect, useState } from 'react';
import { EditorFrame, ProductSummary } from '#screens/sale/receipt-editor/index.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Input, InputGroup } from '#ui-kit/index.ts';
import { loadPicture } from '../../desk/goods-source.ts';
import type { SaleContext } from '../../desk/receipt-store.ts';
import { useSubmit } from '../../desk/windows/use-submit.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import type { CodeRequest } from './order-codes.ts';

type Props = { request: CodeRequest; context: SaleContext; onCode: (code?: string) => void };

/** Asks for one code of an ordered product, scanned or typed. */
export function OrderCodeWindow({ request, context, onCode }: Props) {
  const { item, number, count, check } = request;
  const { name, code, article, uom, image } = item.imprint;
  const [typed, setTyped] = useState('');
  const { submitting, error, submit } = useSubmit();
  const price = toKopecks(item.itemPrice(context));
  const take = useLatest((given: string) =>
    submit(async () => {
      await check(given);
      onCode(given);
    }),
  );
  useEffect(() => receiveScans((scanned) => void take.current(scanned)), [take]);
  return (
    <EditorFrame
      mode="add"
      amount={price}
      canDelete={false}
      submitting={submitting}
      error={error}
      onCancel={() => onCode()}
      onDelete={() => {}}
      onSubmit={() => void take.current(cyrillicToLatin(typed.trim()))}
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
