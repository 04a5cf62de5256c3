import { useState } from 'react';
import { explain } from '../../tell-cashier.ts';

/** One attempt at a time; a failure stays in the window, in the cashier's words. */
export function useSubmit() {
  const [state, setState] = useState<{ submitting: boolean; error?: string }>({ submitting: false });
  return {
    ...state,
    async submit(work: () => Promise<void>) {
      if (state.submitting) return;
      setState({ submitting: true });
      try {
        await work();
        setState({ submitting: false });
      } catch (failure) {
        setState({ submitting: false, error: explain(failure) });
      }
    },
  };
}
