import { shiftTxt } from '../texts.ts';

export type StatisticsTab = 'all' | 'self';

/** Nothing is sold in a cloud from here, which would have a tab of its own. Made anew at each call: the labels follow the language. */
export const getTabs = () =>
  [
    { value: 'all', id: 'shiftStatAll', label: shiftTxt('shift-stat-ui.all-operations') },
    { value: 'self', id: 'shiftStatSelf', label: shiftTxt('shift-stat-ui.self-tab') },
  ] as const;

export const TAB_KEY_STEPS: Readonly<Record<string, 1 | -1>> = { ' ': 1, ArrowRight: 1, ArrowLeft: -1 };
