export type InTurn = <Answer>(work: () => Answer | Promise<Answer>) => Promise<Answer>;

/** Lets each piece of work begin when the one before has settled, well or badly. */
export function oneByOne(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const answer = last.then(work);
    last = answer.catch(() => {});
    return answer;
  };
}

/** Work that runs once at a time: whoever asks for it meanwhile waits for the same end. */
export function joined<Args extends unknown[], Answer>(work: (...args: Args) => Promise<Answer>) {
  let running: Promise<Answer> | undefined;
  return (...args: Args): Promise<Answer> => {
    running ??= work(...args).finally(() => {
      running = undefined;
    });
    return running;
  };
}

/** One run at a time, which brings what is newest: whoever asks during one waits for the next, and all of them share that. */
export function afresh<Args extends unknown[], Answer>(work: (...args: Args) => Promise<Answer>) {
  const inTurn = oneByOne();
  let next: Promise<Answer> | undefined;
  return (...args: Args): Promise<Answer> => {
    next ??= inTurn(() => {
      next = undefined;
      return work(...args);
    });
    return next;
  };
}
