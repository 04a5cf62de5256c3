import type { ChzValidationData } from '#shared/domain/check-record.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import type { CounterpartyRecord, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import type { CountryRules } from '#shared/domain/country.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import type { MarkType, PackagingType } from '#shared/domain/goods.ts';
import type { PaidSum } from './paid-sum.ts';
import type {
  ElectronicCheck,
  FinalReceipt,
  OfflineReceipt,
  OnlineRecalcReceipt,
  OnlineReceipt,
  Receipt,
  TransactionType,
} from './receipts.ts';

/** Takes each new code of the receipt and tells what becomes of it. */
export interface MarkQueue {
  addMarks(request: {
    readonly marks: readonly {
      readonly mark: string;
      readonly quantity: Decimal;
      readonly packQuantity?: Decimal;
      readonly uom?: string;
      readonly checkCHZ: boolean;
      /** What is known of the code from before: a good answer holds until there is a newer one. */
      readonly chzCheckResult?: ChzValidationData;
    }[];
    readonly sendResult: MarkResultCallback;
    readonly isRefund: boolean;
  }): Promise<void>;
  /** The payment begins: what nobody could check before is checked once more. */
  checkAgain(): Promise<void>;
  removeMark(code: string): Promise<void>;
  clean(): Promise<void>;
  /** Until it is resumed, the fiscal register is asked about no code. */
  pause(): void;
  resume(): void;
}

export type MarkResultCallback = (mark: string, status: string, chzCheckResult: ChzValidationData) => void;

export interface DemandManager {
  /** Throws `LoyaltyDiscountRecalcException` at the call, fails with `NetworkException`. */
  recalcOnlineReceipt(
    receipt: OnlineReceipt,
    transactionType: TransactionType,
    preferredBonusToSpend?: number,
  ): Promise<OnlineRecalcReceipt>;
  recalcOfflineReceipt(
    receipt: OfflineReceipt,
    paidSum: PaidSum,
    requiredSum: Decimal,
    electronicCheck?: ElectronicCheck,
  ): FinalReceipt[];
}

/** The managers of the application context that speak of receipts. */
export type ReceiptManagers = {
  validationQueue: MarkQueue;
  /** The automatic discounts in percent, by item id; an item without one is missing. */
  discountManager: {
    computeItems(items: readonly Item[], counterparty?: CounterpartyRecord): ReadonlyMap<string, Decimal>;
  };
  demandManagerCloud: DemandManager;
  demandManagerRegular: DemandManager;
  posApi: { loadOnlineCounterpartyDetails(counterparty: OnlineCounterparty): Promise<OnlineCounterparty> };
};

/** What the receipt operations are bound to, once. */
export interface ReceiptHost {
  getState(): Receipt;
  /** Makes the receipt the current one before it returns; the promise settles when it is kept. */
  setState(receipt: Receipt): Promise<void>;
  readonly ac: Pick<
    ApplicationContext<ReceiptManagers>,
    | 'localSettings'
    | 'remoteSettings'
    | 'cashierManager'
    | 'deferredReceiptManager'
    | 'frDriverManager'
    | 'validationQueue'
    | 'discountManager'
    | 'demandManager'
    | 'posApi'
  >;
  /** The page's settings. */
  readonly settings: { readonly shopCountry: string; readonly rules: CountryRules };
  /** What the customer sees. */
  readonly display: { setReceipt(receipt: Receipt): void; clearReceipt(): void };
  showAlert(text: string): void;
  /** Whether codes of such goods go to the marking system. */
  checkCHZ(markType: MarkType, packagingType: PackagingType): boolean;
  /** Kazakh beer on tap is sold without a check of its codes. */
  isBeerKzEnabledForKz(): boolean;
  /** Rows merge only when their discounts are the same too, as the position editor wants it. */
  usesEditorMerge(): boolean;
}
