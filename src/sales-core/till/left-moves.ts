import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { pinpadDeviceTxt } from '#payments/terminals/texts.ts';

/** Milliseconds. A customer who looks for the card mostly has it by then; a terminal that hangs says nothing. */
export const TERMINAL_PATIENCE = 20_000;

/**
 * Lets the cashier go on without a terminal that neither answers nor breaks off. What it is asked for goes on: its answer
 * counts whenever it comes.
 */
export function createLeftMoves() {
  /** By the id of the request; nothing as long as the terminal hasn't told. */
  const answers = new Map<string, MoveAnswer | undefined>();
  const untold = (): MoveAnswer => ({
    ...{ kind: 'unknown', isUnderWay: true, isLeft: true },
    advice: pinpadDeviceTxt('pinpad.look-at-terminal'),
  });

  async function follow(id: string, coming: Promise<MoveAnswer>): Promise<void> {
    // The terminal may be asked once more while it still moves the money: what either call has told stays.
    answers.set(id, answers.get(id));
    const answer = await coming.catch(() => undefined);
    if (answer && answer.kind !== 'unknown') answers.set(id, answer);
    // One that doesn't know is asked as usual.
    else if (!answers.get(id)) answers.delete(id);
  }

  return {
    /** What the terminal has told, or may still tell, of a request that was left. */
    find: (id: string): MoveAnswer | undefined => (answers.has(id) ? (answers.get(id) ?? untold()) : undefined),

    /** The terminal has taken money for this request: whatever it was asked for before is over. */
    end(id: string): void {
      for (const [other, answer] of answers) {
        if (other === id) return;
        if (answer === undefined) answers.delete(other);
      }
    },

    /** The terminal's answer, unless the cashier takes the way out that is offered after a while. */
    async unlessLeft(id: string, coming: Promise<MoveAnswer>, offer: (leave: () => void) => void): Promise<MoveAnswer> {
      let timer: ReturnType<typeof setTimeout> | undefined;
      // Whoever has left it once needn't wait as long again before it has answered.
      const isHanging = [...answers.values()].includes(undefined);
      const left = new Promise<undefined>((resolve) => {
        timer = setTimeout(() => offer(() => resolve(undefined)), isHanging ? 0 : TERMINAL_PATIENCE);
      });
      const answer = await Promise.race([coming, left]).finally(() => clearTimeout(timer));
      if (answer) return answer;
      void follow(id, coming);
      return untold();
    },
  };
}
