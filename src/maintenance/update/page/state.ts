import { createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isNoRoom } from '#shared/errors/for-cashier.ts';
import { registerSlice } from '#shared/page/store/store.ts';
import { DEFAULT_CHECK_FOR_UPDATES_ERROR_MESSAGE, DEFAULT_DOWNLOAD_UPDATE_ERROR_MESSAGE } from '../constants.ts';
import { updateAppTxt } from '../texts.ts';

export const UpdateAppStatus = {
  INITIAL: 'initial',
  IDLE: 'idle',
  CHECKING: 'checking',
  AVAILABLE: 'available',
  DOWNLOADING: 'downloading',
  DOWNLOAD_ERROR: 'downloadError',
  READY: 'ready',
  ERROR: 'error',
} as const;
export type UpdateAppStatus = (typeof UpdateAppStatus)[keyof typeof UpdateAppStatus];

type UpdateAppState = {
  status: UpdateAppStatus;
  /** The version that the feed offers in place of the running one. */
  targetVersion?: string;
  percent: number | null;
  /** Downloaded, and kept through later checks. */
  readyVersion?: string;
  errorMessage: string;
  /** A check has succeeded since the start: until then nobody knows whether there is a newer version. */
  isChecked: boolean;
  /** Unset until somebody knows whether this version may be used at all. */
  isUpdateMessageBoxSuppressed?: boolean;
};

const initialState: UpdateAppState = { status: 'initial', percent: null, errorMessage: '', isChecked: false };

type Version = PayloadAction<{ version: string }>;

const slice = registerSlice(
  createSlice({
    name: 'updateApp',
    initialState,
    reducers: {
      checkingForUpdate: (state) => ({ ...state, status: 'checking', errorMessage: '' }),
      updateAvailable: ({ readyVersion, ...state }, { payload: { version } }: Version) => ({
        ...state,
        status: 'available',
        isChecked: true,
        targetVersion: version,
        readyVersion: readyVersion === version ? readyVersion : undefined,
      }),
      updateNotAvailable: ({ isUpdateMessageBoxSuppressed }) => ({
        ...initialState,
        status: 'idle',
        isChecked: true,
        isUpdateMessageBoxSuppressed,
      }),
      downloadStarted: (state) => ({ ...state, status: 'downloading', percent: null, errorMessage: '' }),
      downloadProgress: (state, { payload: { percent } }: PayloadAction<{ percent: number }>) => ({
        ...state,
        percent,
      }),
      updateDownloaded: (state, { payload: { version } }: Version) => ({
        ...state,
        status: 'ready',
        targetVersion: version,
        readyVersion: version,
        percent: null,
      }),
      /** The failure itself stands in the log. A call that fails tells again what an event has told. */
      updateError(state, { payload }: PayloadAction<{ message: string }>) {
        if (state.status === 'error' || state.status === 'downloadError') return state;
        if (state.status !== 'downloading' && state.status !== 'ready') {
          return { ...state, status: 'error', errorMessage: DEFAULT_CHECK_FOR_UPDATES_ERROR_MESSAGE };
        }
        // What could not be installed is loaded anew.
        const { readyVersion, ...rest } = state;
        return {
          ...rest,
          status: 'downloadError',
          percent: null,
          errorMessage: isNoRoom(payload) ? updateAppTxt('update-app.no-room') : DEFAULT_DOWNLOAD_UPDATE_ERROR_MESSAGE,
        };
      },
      setUpdateMessageBoxSuppressed: (state, { payload }: PayloadAction<boolean>) => ({
        ...state,
        isUpdateMessageBoxSuppressed: payload,
      }),
    },
    selectors: {
      updateState: (state) => state,
      statuses: createSelector(
        [({ status }: UpdateAppState) => status, ({ readyVersion }: UpdateAppState) => readyVersion],
        (status, readyVersion) => ({
          isReady: readyVersion !== undefined,
          isError: status === 'error' || status === 'downloadError',
          isIdle: status === 'idle',
          isAvailable: status === 'available' || status === 'downloadError',
          isDownloading: status === 'downloading',
          isChecking: status === 'checking',
        }),
      ),
      isUpToDate: ({ targetVersion }) => targetVersion === undefined,
      targetVersion: ({ targetVersion }) => targetVersion,
      percent: ({ percent }) => percent,
      readyVersion: ({ readyVersion }) => readyVersion,
      isUpdateMessageBoxSuppressed: (state) => state.isUpdateMessageBoxSuppressed,
    },
  }),
);

export const { actions, selectors } = slice;
