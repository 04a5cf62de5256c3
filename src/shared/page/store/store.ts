import {
  asyncThunkCreator,
  buildCreateSlice,
  combineSlices,
  configureStore,
  createDynamicMiddleware,
  createSlice,
  type Middleware,
  type Reducer,
  type Slice,
  type SliceCaseReducers,
  type SliceSelectors,
} from '@reduxjs/toolkit';
import { build } from '#shared/run/build.ts';

const core = createSlice({ name: 'core', initialState: {}, reducers: {} });
const dynamic = createDynamicMiddleware();

export const rootReducer = combineSlices(core);

/** The whole state. Its parts are known to the features alone: read them through the selectors of their slices. */
export type AppState = object;

/** The state of the page's features. It starts empty; each feature adds its part when its module loads. */
export const appStore = configureStore({
  reducer: rootReducer as Reducer<AppState>,
  // Decimals and dates are welcome here, and the check for changed state would walk whole receipts at each action.
  middleware: (standard) => standard({ serializableCheck: false, immutableCheck: false }).prepend(dynamic.middleware),
  devTools: !build.IS_PROD && {
    serialize: { replacer: (_key: string, value: unknown) => (typeof value === 'bigint' ? String(value) : value) },
  },
});

export type AppDispatch = typeof appStore.dispatch;

let reinstall: (() => void) | undefined;

/** Takes the function that puts the root reducer into its store anew. */
export function setReducerSync(fn: () => void) {
  reinstall = fn;
}

/** To be called once the root reducer has a new part, which gets its first state at once and not with the next action. */
export const notifyReducerChanged = () => reinstall?.();

setReducerSync(() => appStore.replaceReducer(rootReducer as Reducer<AppState>));

/** Adds a slice; answers it with selectors that take the whole state. */
export function registerSlice<
  State,
  Reducers extends SliceCaseReducers<State>,
  Name extends string,
  Path extends string,
  Selectors extends SliceSelectors<State>,
>(slice: Slice<State, Reducers, Name, Path, Selectors>) {
  const injected = slice.injectInto(rootReducer);
  notifyReducerChanged();
  return injected;
}

export function injectReducer(reducerPath: string, reducer: Reducer) {
  rootReducer.inject({ reducerPath, reducer });
  notifyReducerChanged();
}

/** Adds middlewares for every later action; one that is given again is held once. */
export function registerAppMiddleware(...middlewares: Middleware[]) {
  dynamic.addMiddleware(...middlewares);
}

/** `createSlice` whose reducer table may also hold asynchronous operations. */
export const createSliceWithThunk = buildCreateSlice({ creators: { asyncThunk: asyncThunkCreator } });
