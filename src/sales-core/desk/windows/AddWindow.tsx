/*
 * Collects a weight, marking codes or both for one product and passes them to `host.add` or
 * `host.addMarks`. What is entered lives in the shared stores `addMarked` and `addWeight`, not in
 * this component, so the saving functions read it with `getState` at the moment of saving. They
 * all end in `save`, which checks the input before the host is called and closes the window once
 * the host is done. If a pack's barcode was scanned, the codes must also cover the whole pack,
 * except when saving on the way out.
 */
import { useUnit } from 'effector-react';
import { useEffect, useState } from 'react';
import {
  AddMarkedAssortment,
  AddMarkedWeightAssortment,
  AddWeightAssortment,
  addMarked,
  addWeight,
} from '#marking/marks-editor/page/index.ts';
import { Quantity } from '#receipt/counters.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { FRAME_WIDTH } from '#screens/sale/receipt-editor/EditorFrame.tsx';
import { Decimal } from '#shared/domain/decimal.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { Modal as OlderModal } from '#ui-kit/legacy/dialogs/index.ts';
import { Refusal, tellOfReceipt } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { EditorHost } from '../editor-host.tsx';
import { loadPicture } from '../goods-source.ts';
import { markRules } from '../mark-rules.ts';
import type { OpenWindow } from '../open-window.ts';
import { notEnough } from '../receipt-edits.ts';
import type { SaleContext } from '../receipt-store.ts';
import { useLeave, useNext, useSubmit } from './use-submit.ts';

type Props = {
  open: Extract<OpenWindow, { kind: 'add' }>;
  receipt: Receipt;
  host: EditorHost;
  context: SaleContext;
  onClose: () => void;
};

/** Asks for the weight or the marking codes of a product, or for both. */
export function AddWindow({ open, receipt, host, context, onClose }: Props) {
  const { item, needs, mark, pack: scannedPack } = open;
  const { submitting, error, submit, forgetError } = useSubmit();
  const [isMarkMissing, setMarkMissing] = useState(false);
  const rules = markRules(context, receipt, item);
  const limit = host.limitOf(item);
  const hasMarks = needs.marks || mark !== undefined;
  // How many items one code stands for: the quantity of the pack that the codes belong to, or 1 if
  // no pack is found.
  const itemsInEach = (codes: readonly string[]) => findScannedPack(rules, codes)?.quantity ?? 1;
  // One code out of a pack whose barcode was scanned would be paid for all that is in it.
  const packHint =
    scannedPack && hasMarks && !rules.partialDisposal
      ? salePageTxt('add.pack-codes', { quantity: scannedPack.quantity.toNumber() })
      : undefined;
  // With a pack of 10 scanned, three codes of single items cover 3 and are too few; one code of
  // the pack itself covers 10 and is enough. Without `packHint` nothing is lacking.
  const lacksCodes = (codes: readonly string[]) =>
    packHint !== undefined && scannedPack!.quantity.gt(codes.length * itemsInEach(codes));
  // The hint is left out while the same text already stands as the error.
  const isHinted = lacksCodes(useUnit(addMarked.$marks)) && error !== packHint;

  // The code that opened the window replaces whatever codes the shared store held, and the cursor
  // goes to the weight, which is what remains to be entered.
  useEffect(() => {
    if (!mark) return;
    addMarked.setMarks([mark]);
    addWeight.lockWeight(mark, item.imprint.uom);
    addWeight.focusWeightEv();
  }, [mark, item]);

  // What was wrong with the last weight or code says nothing of this one.
  useEffect(() => {
    const stops = [addWeight.$weight, addMarked.$marks].map(({ updates }) => updates.watch(forgetError));
    return () => stops.forEach((stop) => void stop());
  }, [forgetError]);

  // An empty field counts as 0 and is refused like a negative number. A quantity equal to `limit`
  // passes, and without a limit there is no upper bound.
  function readQuantity(text: string): Decimal {
    const quantity = new Decimal(text || 0);
    if (quantity.lte(0)) throw new Refusal(salePageTxt('add.weight-missing'));
    if (limit && quantity.gt(limit)) throw notEnough(limit);
    return quantity;
  }

  const save = (
    marks: readonly string[],
    own: { quantity?: string; mrc?: number; part?: number; isAsScanned?: boolean },
  ) =>
    submit(async () => {
      // Set on every attempt, so the sign of a missing code goes away once there is one. The
      // return below skips `onClose`, which keeps the window open without raising an error.
      setMarkMissing(hasMarks && marks.length === 0);
      if (hasMarks && marks.length === 0) return;
      const quantity = own.quantity === undefined ? undefined : readQuantity(own.quantity);
      // Without marks the call comes from `saveWeight`, which passes a text for the quantity, so
      // `quantity` is set here.
      if (!hasMarks) await host.add(item, new Quantity(quantity!));
      else {
        const [pack] = rules.packs;
        // Part of a pack means less than all of it: out of 20, a part of 5 is sold as quantity 5,
        // while a part of 20 counts as the whole pack and falls back to `quantity`.
        const isPart = own.part !== undefined && pack !== undefined && own.part < pack.quantity;
        // Leaving the window sets `isAsScanned`, and then fewer codes than the pack holds are
        // accepted.
        if (!own.isAsScanned && lacksCodes(marks)) throw new Refusal(packHint!);
        // `mrc` is entered in kopecks for what one code covers and is passed on for one item:
        // 150000 on a pack of 10 becomes 1500, divided by 10 is 150.
        await host.addMarks(item, marks, {
          quantity: isPart ? new Decimal(own.part!) : quantity,
          mrc: own.mrc === undefined ? undefined : fromKopecks(kopecks(own.mrc)).div(itemsInEach(marks)).round(2),
        });
      }
      // Reached only after the host has taken the goods; a refusal above skips it, and the input
      // stays for correction.
      onClose();
    });
  const saveWeight = () => save([], { quantity: addWeight.$weight.getState() });
  const addScanned = (isAsScanned: boolean) => {
    // Both stores may hold null, while `save` tests for undefined; hence the `?? undefined` below.
    const [mrc, part] = [addMarked.$mrc.getState(), addMarked.$partialQuantity.getState()];
    return save(addMarked.$marks.getState(), {
      quantity: needs.weight ? addWeight.$weight.getState() : undefined,
      mrc: mrc ?? undefined,
      part: part ?? undefined,
      isAsScanned,
    });
  };
  const saveMarks = () => addScanned(false);
  // When both weight and codes are needed, `saveMarks` serves, since `addScanned` reads the weight
  // as well.
  useNext(host, hasMarks ? saveMarks : saveWeight);
  const leave = useLeave(() => addScanned(true), onClose);
  /** Beside the one that has opened the window. */
  const countScanned = () => addMarked.$marks.getState().filter((code) => code !== mark).length;

  const marked = {
    ...rules,
    assortment: { ...item.imprint, isBundle: item.isBundle },
    refusalOf: (code: string) => host.refusalOf(item, code),
    // What comes back takes nothing from it.
    stock: receipt.isDemand ? item.available(context, receipt.stockCorrection())?.toNumber() : undefined,
    maxStockQuantity: limit?.toNumber(),
    zeroMarksAdded: isMarkMissing,
    quantityHint: isHinted ? packHint : undefined,
    loadImage: loadPicture,
    leftByCode: (code: string) => host.limitByCode(item, code),
    // Resolves to true when the scan is dealt with here by swapping the codes; otherwise the host
    // decides what to do with it.
    onOtherScan(code: string, entered: readonly string[]) {
      const packOf = (codes: readonly string[]) => findScannedPack(item.imprint, codes);
      // The pack's own code came after codes of single items: it replaces them, because keeping
      // both would count the same goods twice. Packs are compared by identity, so
      // `findScannedPack` has to yield the very object that `open` carries.
      if (packHint && entered.length > 0 && packOf([code]) === scannedPack && packOf(entered) !== scannedPack) {
        // The pieces that were scanned before lie in it, most likely.
        addMarked.setMarks([code]);
        const content = salePageTxt('add.in-pack', { name: item.name, count: entered.length });
        tellOfReceipt({ type: 'info', duration: 8000, content });
        return Promise.resolve(true);
      }
      const part = addMarked.$partialQuantity.getState() ?? 1;
      // One is what the window proposes, also of the first of several whole packs.
      const isPart = part > 1 && part < (rules.packs[0]?.quantity ?? 1);
      return host.addOther(item, code, entered, isPart);
    },
  };
  return (
    <OlderModal
      id="add-assortment"
      title={salePageTxt('add.title')}
      width={FRAME_WIDTH}
      closeButton
      onClose={() => {
        // With enough codes, `leave` gets the number of codes scanned besides the first. With too
        // few it gets the items covered and the size of the pack, such as 3 and 10.
        const codes = addMarked.$marks.getState();
        // The only code was refused just now, and would be again.
        if (error && codes.length === 1 && !lacksCodes(codes)) onClose();
        else if (!lacksCodes(codes)) void leave(item.name, countScanned());
        else void leave(item.name, codes.length * itemsInEach(codes), scannedPack!.quantity.toNumber());
      }}
    >
      {!hasMarks && (
        <AddWeightAssortment
          assortment={marked.assortment}
          stock={marked.stock}
          quantityError={error}
          doSelectQuantity={saveWeight}
          price={rules.price}
          own={{ loadImage: loadPicture, isSubmitting: submitting }}
        />
      )}
      {hasMarks && needs.weight && <AddMarkedWeightAssortment {...marked} quantityError={error} onSubmit={saveMarks} />}
      {hasMarks && !needs.weight && <AddMarkedAssortment {...marked} quantityError={error} onSubmit={saveMarks} />}
    </OlderModal>
  );
}
