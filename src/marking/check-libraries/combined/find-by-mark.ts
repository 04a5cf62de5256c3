import { clearedFirstGSSymbol } from './identity-code.ts';

/**
 * The answer about a mark. The marking system may leave out the code's tail, so its code need only begin the mark; the
 * longest such code wins, for one serial may begin another.
 */
export function findByMark<T>(answers: readonly T[], mark: string, codeOf: (answer: T) => string): T | undefined {
  const wanted = clearedFirstGSSymbol(mark);
  let best: { answer: T; length: number } | undefined;
  for (const answer of answers) {
    const code = clearedFirstGSSymbol(codeOf(answer));
    if (code.length > (best?.length ?? 0) && wanted.startsWith(code)) best = { answer, length: code.length };
  }
  return best?.answer;
}
