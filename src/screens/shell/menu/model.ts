/*
 * Holds which page the menu has chosen: selectPage sets it, and exit takes the choice back.
 */
import { createEvent, createStore } from 'effector';
import type { PageId } from './pages.ts';

export const selectPage = createEvent<PageId>();
export const exit = createEvent();
/** 0: the menu has chosen nothing. */
export const $selectedPage = createStore<PageId | 0>(0)
  .on(selectPage, (_, page) => page)
  .reset(exit);
