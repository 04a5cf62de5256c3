import { createEvent, createStore } from 'effector';
import { HttpClient } from '#api/client.ts';
import { GiftcardClient } from '#api/clients/giftcard.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { kopecks } from '#shared/domain/money.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore, createSliceWithThunk, registerSlice } from '#shared/page/store/store.ts';

export type GiftCardState = {
  /** The card that pays. */
  selectedGiftcard: GiftcardDetails | null;
  /** The card last looked up, which the cashier reviews. */
  loadedGiftcard: GiftcardDetails | null;
  isPendingGiftcardRequest: boolean;
  /** By the cards' numbers: what they have paid here and the service counts as theirs still. */
  spent: Readonly<Record<string, number>>;
};

const initialState: GiftCardState = {
  selectedGiftcard: null,
  loadedGiftcard: null,
  isPendingGiftcardRequest: false,
  spent: {},
};

const getGiftcardDetailsThunk = (name: string) =>
  new GiftcardClient(new HttpClient(Settings.get)).getGiftcardDetailsByName(name);

const withoutSpent = (card: GiftcardDetails, { [card.name]: spent = 0 }: GiftCardState['spent']): GiftcardDetails =>
  spent > 0 ? { ...card, currentBalance: kopecks(Math.max(0, (card.currentBalance ?? 0) - spent)) } : card;

const isValid = (card: GiftcardDetails | null) => card?.status === 'CAN_BE_USED';
const canPay = (card: GiftcardDetails | null) => isValid(card) && (card?.currentBalance ?? 0) > 0;

export const giftCardSlice = registerSlice(
  createSliceWithThunk({
    name: 'giftCard',
    initialState,
    reducers: (create) => ({
      getGiftCardDetails: create.asyncThunk(getGiftcardDetailsThunk, {
        // Who has asked tells a silent service from one that refuses.
        options: { serializeError: (failure) => failure as Error },
        pending: (state) => ({ ...state, isPendingGiftcardRequest: true }),
        fulfilled: (state, { payload }) => ({
          ...state,
          isPendingGiftcardRequest: false,
          loadedGiftcard: withoutSpent(payload, state.spent),
        }),
        rejected: (state) => ({ ...state, isPendingGiftcardRequest: false }),
      }),
      setSpent: create.reducer<GiftCardState['spent']>((state, { payload }) => ({ ...state, spent: payload })),
      /** The reviewed card pays, if it can. */
      acceptGiftCard: create.reducer((state) => ({
        ...state,
        selectedGiftcard: canPay(state.loadedGiftcard) ? state.loadedGiftcard : null,
        loadedGiftcard: null,
      })),
      /** A receipt comes back to the desk with the card that was to pay it. */
      returnGiftCard: create.reducer<GiftcardDetails>((state, { payload }) => ({
        ...state,
        selectedGiftcard: payload,
      })),
      /** Another card is to be reviewed, or none. */
      dropLoadedGiftCard: create.reducer((state) => ({ ...state, loadedGiftcard: null })),
      clearGiftCard: create.reducer((state) => ({ ...state, selectedGiftcard: null, loadedGiftcard: null })),
    }),
    extraReducers: (builder) => builder.addCase(logout, () => initialState),
    selectors: {
      isPendingGiftcardRequest: (state) => state.isPendingGiftcardRequest,
      giftCard: (state) => state.selectedGiftcard,
      loadedGiftcard: (state) => state.loadedGiftcard,
      isLoadedGiftcardValid: (state) => isValid(state.loadedGiftcard),
      canLoadedGiftcardPay: (state) => canPay(state.loadedGiftcard),
      giftCardModalMode: (state): 'REVIEW' | 'ADD' => (state.loadedGiftcard ? 'REVIEW' : 'ADD'),
    },
  }),
);

export const giftCardSelectors = giftCardSlice.selectors;

const cardChanged = createEvent<GiftcardDetails | null>();
/** The card that pays, for the stores of the payment. It only follows the slice. */
export const $giftCard = createStore<GiftcardDetails | null>(null).on(cardChanged, (_, card) => card);
appStore.subscribe(() => cardChanged(giftCardSelectors.giftCard(appStore.getState())));
