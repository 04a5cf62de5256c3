/** What the service knows of a register at work; further fields travel along. */
export type RegisterState = { language: string; featureFlags: Record<string, unknown> };

function isSame(one: RegisterState, other: RegisterState): boolean {
  const names = Object.keys(one.featureFlags);
  return (
    one.language === other.language &&
    names.length === Object.keys(other.featureFlags).length &&
    names.every((name) => one.featureFlags[name] === other.featureFlags[name])
  );
}

/** Passes on a state whose language or flags differ from those that arrived last. */
export function createPosStateSender<State extends RegisterState>(send: (state: State) => Promise<unknown>) {
  let last: RegisterState | undefined;
  return async (state: State): Promise<void> => {
    if (last && isSame(last, state)) return;
    const sent = { language: state.language, featureFlags: { ...state.featureFlags } };
    await send(state);
    // Remembered after success only, or one lost request would silence the register.
    last = sent;
  };
}
