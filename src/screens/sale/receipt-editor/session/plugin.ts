import type { ReactNode } from 'react';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { Discount } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import type { LoadImage } from '#ui-kit/image/index.ts';

/** A position as the editor builds it; sums are in currency units. Further fields travel through untouched. */
export interface ReceiptEditorPosition {
  readonly id: string;
  readonly product: { readonly id: string; readonly name: string };
  readonly counter: { readonly quantity: Decimal };
  /** Of one unit. */
  readonly price: Decimal;
  /** The price was typed in a return. */
  readonly isPaidPrice?: boolean;
  readonly discount: Discount;
}

type Product = Pick<Item, 'id' | 'name' | 'isBundle' | 'marked' | 'isSerialTrackable'> & {
  readonly imprint: Pick<
    AssortmentImprint,
    | 'uom'
    | 'name'
    | 'code'
    | 'article'
    | 'image'
    | 'packagingType'
    | 'marked'
    | 'isSerialTrackable'
    | 'partialDisposal'
    | 'isDiscountProhibited'
  >;
};

/** What is being edited, and by which rules. */
export interface ReceiptEditorContext {
  readonly mode: 'add' | 'edit';
  /** The kind of receipt; only positions of a "sale" or an "order" can be deleted. */
  readonly operation: string;
  readonly product: Product;
  /** The position when the editor opens. */
  readonly position: ReceiptEditorPosition;
  /** What was scanned: the cashier counts these. */
  readonly pack?: Pick<Pack, 'quantity'>;
  readonly settings: {
    readonly allowDeleteReceiptPositions: boolean;
    readonly allowCustomPrice: boolean;
    readonly isOnlineReceipt: boolean;
    readonly fastQuantityInput: boolean;
    readonly controlShippingStock: boolean;
    /** Absent: the discount can't be changed. */
    readonly maxDiscountPercent?: number;
  };
  readonly stock?: Decimal;
  /** The part of the position's quantity that `stock` doesn't hold any more. */
  readonly stockQuantity?: Decimal;
}

export interface EditorServices {
  readonly loadImage: LoadImage;
}

/** An objection to saving the position, in the cashier's words. */
export interface PluginIssue {
  readonly pluginId: string;
  readonly message: string;
}

export interface SlotProps<State, Event> {
  readonly state: State;
  // Methods here and below let plugins of all states and events stand in one list.
  dispatch(event: Event): void;
  /** As the plugin last saw it. */
  readonly position: ReceiptEditorPosition;
  readonly ctx: ReceiptEditorContext;
  readonly issues: readonly PluginIssue[];
  readonly services: EditorServices;
}

export interface PluginSlot<State, Event> {
  readonly id: string;
  /** Lower numbers stand higher. */
  readonly order: number;
  View(props: SlotProps<State, Event>): ReactNode;
}

/** A part of the editor. One instance serves all sessions: what belongs to one stands in its state. */
export interface ReceiptEditorPlugin<State = unknown, Event = unknown> {
  readonly id: string;
  /** Where it takes part, the editor can be used for the product. */
  readonly makesSessionAcceptable: boolean;
  matches(ctx: ReceiptEditorContext): boolean;
  createInitialState(ctx: ReceiptEditorContext, deps: { signal: AbortSignal; services: EditorServices }): State;
  reduce(state: State, event: Event, ctx: ReceiptEditorContext): State;
  slots(ctx: ReceiptEditorContext, state: State): readonly PluginSlot<State, Event>[];
  /** Whether the cashier has to be asked. */
  needsInput(ctx: ReceiptEditorContext, state: State): boolean;
  /** Fits the state to the position built so far. */
  beforeContribute?(ctx: ReceiptEditorContext, state: State, position: ReceiptEditorPosition): State;
  /** The fields that take the place of the position's. */
  contribute(ctx: ReceiptEditorContext, state: State, position: ReceiptEditorPosition): Partial<ReceiptEditorPosition>;
  validate(
    ctx: ReceiptEditorContext,
    state: State,
    position: ReceiptEditorPosition,
  ): readonly PluginIssue[] | Promise<readonly PluginIssue[]>;
}
