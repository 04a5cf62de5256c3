/*
 * Feeds explainOwnReturns a stub checker and a stub journal, and compares each verdict before and
 * after the rewording; the status stays INVALID throughout.
 */
import { expect, it } from 'vitest';
import { MARKS_CHECKER_META } from '#marking/marks-check/marks-checker.ts';
import { explainOwnReturns } from './own-returns.ts';

it('says of a pack that has come back here why the marking system still calls it sold', async () => {
  const answers = {
    back: 'Код выведен из оборота',
    gone: 'Код выведен из оборота',
    'back-late': 'Истек срок годности',
  };
  const checker = explainOwnReturns(
    {
      meta: MARKS_CHECKER_META.CHZ,
      checkMarks: async () =>
        Object.entries(answers).map(([mark, description]) => ({ mark, status: 'INVALID', description })),
    },
    {
      // The journal is asked with the piece's codes, not the bare mark. It would find 'back-late'
      // too, but that description isn't the sold one, so its text stays.
      codesOfPiece: async (code) => [`${code}, typed`],
      takenBack: async (codes) => codes.find((code) => code.startsWith('back')),
    },
  );
  expect((await checker.checkMarks([]))?.map(({ status, description }) => `${status} ${description}`)).toEqual([
    'INVALID Упаковку вернули здесь, система маркировки ещё не знает об этом',
    'INVALID Код выведен из оборота',
    'INVALID Истек срок годности',
  ]);
});
