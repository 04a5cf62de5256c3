/*
 * Shows one of two forms for beer on tap: the editing form for a row that has its keg, and the
 * adding form for a new item or a row still without one. Both share the props in `common`. An
 * existing row is changed through `host.update`, and new beer enters through `host.pour`. Failures
 * of either are told to the cashier and passed on to the form.
 */
import { useState } from 'react';
import {
  AddAssortmentDispensing,
  createKeg,
  EditAssortmentDispensing,
  reportUnavailableSale,
} from '#marking/beer-kegs/page/index.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { useSearchAssortment } from '#storage/page/assortment.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import type { EditorHost } from '../editor-host.tsx';
import { isCodeOf } from '../goods-source.ts';
import type { SaleContext } from '../receipt-store.ts';
import { type Editable, pricingOf } from '../row-price.ts';

type Props = {
  item: Item;
  /** Of a position that is there. */
  row?: Editable;
  /** The scanned code of a keg. */
  mark?: string;
  receipt: Receipt;
  host: EditorHost;
  context: SaleContext;
  kegs: { validationQueue: SaleContext['validationQueue']; openSettings: () => void };
  onClose: () => void;
};

/** Beer on tap on its way into the receipt, or in it. */
export function DispensingWindow({ item, row, mark, receipt, host, context, kegs, onClose }: Props) {
  const searchAssortment = useSearchAssortment();
  const { isDemand } = receipt;

  /** The window stays open, and the cashier hears why. */
  const telling = (work: Promise<void>) =>
    work.catch((failure: unknown) => {
      tellCashier(failure, item.name);
      throw failure;
    });

  // Without a row there is no pricing, and the price below falls back to the item's own.
  const pricing = row && pricingOf(receipt, row);
  const common = {
    ...kegs,
    assortment: item.imprint,
    isDemand,
    price: pricing?.price ?? item.itemPrice(context),
    availableQuantity: host.stockOf(item, row)?.toFixed() ?? '',
    controlShippingStock: host.limitOf(item, row) !== undefined,
    // Two conditions: the code must contain a GTIN, and it must belong to this very item.
    isKegCode: (code: string) => marksService.getGtin(code) !== undefined && isCodeOf(item, code),
    // Looks only at codes already in the receipt and answers with the reason if their check
    // refuses the sale. Undefined therefore also covers a code that is not in the receipt, and
    // says nothing of its check.
    refusalOf(code: string) {
      const marks = receipt.positions.flatMap(({ counter }) => counter.marks);
      const record = marks.find(({ value }) => value === code)?.chzCheckResult;
      return record && refusesSale(record) ? (record.description ?? saleTxt('sale.mark-refused-default')) : undefined;
    },
    searchAssortment,
    onUnavailableSaleMarked: reportUnavailableSale,
    onCreate: createKeg,
    onNext: host.onNext,
    onClose,
  };

  // Closes the window once the row is gone; if removal fails, the cashier is told and it stays
  // open.
  const remove = row && (() => void host.remove(row.id).then(onClose, tellCashier));

  // An ordered position, or one of a return that became a sale, has no keg yet.
  const [lacksKeg] = useState(() => isDemand && row?.counter.marks.length === 0 && isMarkingEnabled());
  // `lacksKeg` is settled when the window opens, so the adding form is not swapped for this one
  // when the row receives its keg.
  if (row && pricing && !lacksKeg) {
    const { counter, pack } = row;
    // A fixed price shows no discount. Otherwise an absolute one goes to the form in kopecks, 12.5
    // as 1250, and a percentage as it is, 10 as 10.
    const discount = pricing.isFixed ? undefined : pricing.discount;
    // `host.update` gets a function of the row as it then stands, and its `kind` decides whether
    // the discount is written too.
    return (
      <EditAssortmentDispensing
        {...common}
        counter={counter}
        selectedPack={pack}
        discountVal={
          discount && {
            type: discount.type === 'ABSOLUTE' ? 'ABSOLUTE' : 'PERCENT',
            value: discount.type === 'ABSOLUTE' ? toKopecks(discount.value) : discount.value.toNumber(),
          }
        }
        allowCustomPrice={!pricing.isFixed}
        allowDeleteReceiptPositions
        updatePosition={(changed, price, newPack, newDiscount) =>
          telling(
            host.update(row.id, (now) => ({
              counter: changed,
              price,
              pack: newPack,
              ...(now.kind === 'OfflinePosition' && { discount: newDiscount }),
            })),
          )
        }
        onDelete={remove!}
      />
    );
  }
  // For a row without a keg, adding fills that same row; pouring here would put the beer into the
  // receipt a second time.
  return (
    <AddAssortmentDispensing
      {...common}
      mark={mark}
      onDelete={remove}
      allowDeleteReceiptPositions
      count={row?.quantity}
      pack={row?.pack}
      addPosition={(code, counter, packId) =>
        telling(
          row
            ? host.update(row.id, () => ({ counter, pack: item.imprint.packs.find(({ id }) => id === packId) }))
            : host.pour(item, code, counter, packId),
        )
      }
    />
  );
}
