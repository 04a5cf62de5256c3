import type { ReactElement } from 'react';
import type { ReceiptEditorSession } from '#screens/sale/receipt-editor/session/session.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item, LocalItem } from '#shared/domain/goods/items.ts';
import type { Needs, Newcomer } from './bring-goods.ts';
import type { FoundByCode } from './goods-source.ts';

/** The window over the sale page. */
export type OpenWindow =
  /** The editor; what needs no input is saved unseen. */
  | { kind: 'editor'; id: string; view: ReactElement<{ session: ReceiptEditorSession }> }
  /** Asks for what a product can't be sold without; `mark` is the code that was scanned, `pack` the one whose barcode it was. */
  | { kind: 'add'; id: string; item: Item; needs: Needs; mark?: string; pack?: Pack }
  /** Asks for the keg of beer on tap, and how much of it; `mark` is the code of a keg that was scanned. */
  | { kind: 'dispensing'; id: string; item: Item; mark?: string }
  /** The shop has no price for it. */
  | { kind: 'price'; id: string; item: LocalItem; found: Newcomer }
  /** Several goods have one code. */
  | { kind: 'choice'; id: string; found: readonly FoundByCode[] }
  /** A position that the editor doesn't take; `mark` is the one of its codes that is meant, `isPriceMeant` its price. */
  | { kind: 'position'; id: string; positionId: string; mark?: string; isPriceMeant?: true };
