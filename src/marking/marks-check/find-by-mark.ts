import { GS } from '#shared/domain/marks/code-text.ts';

const withoutLeadingGS = (code: string) => (code.startsWith(GS) ? code.slice(1) : code);

/**
 * The answer about a mark. The marking system may leave out the code's tail, so its code need only begin the mark; the
 * longest such code wins, for one serial may begin another.
 */
export function findByMark<T>(answers: readonly T[], mark: string, codeOf: (answer: T) => string): T | undefined {
  const wanted = withoutLeadingGS(mark);
  let best: { answer: T; length: number } | undefined;
  for (const answer of answers) {
    const code = withoutLeadingGS(codeOf(answer));
    if (code.length > (best?.length ?? 0) && wanted.startsWith(code)) best = { answer, length: code.length };
  }
  return best?.answer;
}
