import { createAction } from '@reduxjs/toolkit';

/** The end of a sign-in: each slice that holds its state answers with its initial one. */
export const logout = createAction('logout');
