/*
 * Gets a missing price through the shared sum question, which takes nothing below one kopeck. The
 * typed kopecks pass through fromKopecks into the item, and the window closes with the found entry
 * carrying that priced item. Dismissing the question gives undefined, which goes to host.close as
 * it is.
 */
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { QuestionWindow } from '../../frame/QuestionBox.tsx';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { EditorHost } from '../editor-host.tsx';
import type { OpenWindow } from '../open-window.ts';
import type { SaleContext } from '../receipt-store.ts';

type Props = Extract<OpenWindow, { kind: 'price' }> & { host: EditorHost; context: SaleContext };

/** Asks what a product costs for which the shop has no price. */
export function PriceWindow({ id, item, found, host, context }: Props) {
  const priceType = context.remoteSettings.moneySettings?.priceType ?? '';
  return (
    <QuestionWindow
      kind="sum"
      id={id}
      question={{
        title: salePageTxt('no-price.title', { name: item.name }),
        text: salePageTxt('no-price.text'),
        yes: salePageTxt('no-price.yes'),
        least: kopecks(1),
      }}
      answer={(price) => host.close(id, price && { ...found, item: item.priced(priceType, fromKopecks(price)) })}
    />
  );
}
