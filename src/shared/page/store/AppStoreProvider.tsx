/*
 * Gives components the one app store, with hooks typed for it; the selector hook reads whichever
 * store's provider is nearest.
 */
import type { ReactNode } from 'react';
import { Provider, useDispatch, useSelector } from 'react-redux';
import { type AppDispatch, type AppState, appStore } from './store.ts';

export const AppStoreProvider = ({ children }: { children: ReactNode }) => (
  <Provider store={appStore}>{children}</Provider>
);

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();
export const useAppSelector = useSelector.withTypes<AppState>();
