import { createEvent, createStore, type EventCallable, type Store } from 'effector';
import { type Draft, produce } from 'immer';

type Updater<State> = (state: State) => State;

/** The state of one dialog or widget; each derived store adds its own operations. */
export class DialogStore<State extends object> {
  readonly defaultState: State;
  readonly setStateEvent: EventCallable<Updater<State>> = createEvent('create event');
  readonly $state: Store<State>;
  private isUpdating = false;

  constructor(defaultState: State) {
    this.defaultState = defaultState;
    this.$state = createStore(defaultState).on(this.setStateEvent, (state, updater) => updater(state));
  }

  get state(): State {
    return this.$state.getState();
  }

  setState(next: State | Updater<State>): void {
    if (this.isUpdating) throw new Error('Cannot use nested setState');
    let failure: { error: unknown } | undefined;
    let returned = false;
    // The updater itself travels: inside a subscriber events wait, and a state worked out now would undo theirs.
    this.setStateEvent((state) => {
      this.isUpdating = true;
      try {
        return typeof next === 'function' ? next(state) : next;
      } catch (error) {
        if (returned) throw error;
        // The container would only print it.
        failure = { error };
        return state;
      } finally {
        this.isUpdating = false;
      }
    });
    returned = true;
    if (failure) throw failure.error;
  }

  /** Applies `fn` to a working copy of the state. */
  updateState(fn: (draft: Draft<State>) => void): void {
    this.setState((state) =>
      produce(state, (draft) => {
        fn(draft);
      }),
    );
  }

  resetState(): void {
    this.setState(this.defaultState);
  }
}
