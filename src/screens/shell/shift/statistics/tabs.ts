import { shiftTxt } from '../texts.ts';

export type StatisticsTab = 'all' | 'self' | 'cloud';

/** Made anew at each call: the labels follow the language. */
export const getTabs = () =>
  [
    { value: 'all', id: 'shiftStatAll', label: shiftTxt('shift-stat-ui.all-operations') },
    { value: 'self', id: 'shiftStatSelf', label: shiftTxt('shift-stat-ui.self-tab') },
    { value: 'cloud', id: 'shiftStatCloud', label: shiftTxt('shift-stat-ui.cloud-tab-label') },
  ] as const;

export const TAB_KEY_STEPS: Readonly<Record<string, 1 | -1>> = { ' ': 1, ArrowRight: 1, ArrowLeft: -1 };
