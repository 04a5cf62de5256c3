import { uikitTxt } from '../texts/uikit-txt.ts';

/** "балл", "балла" or "баллов". */
export const getBonusWordForm = (count = 0) => uikitTxt('bonus-view.bonus-word-form', { count });

/** "начислен" or "начислено". */
export const getEarnWordForm = (count = 0) => uikitTxt('bonus-view.earned-word-form', { count });
