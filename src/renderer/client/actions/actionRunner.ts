import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';

export type Action<Args extends unknown[], Result> = (...args: Args) => Promise<Result>;

export interface ActionState<Args extends unknown[]> {
  isPending: boolean;
  /** Arguments of the pending run, which tell the row that it acts on. */
  pendingArgs: Args | null;
  /** Failure of the newest run. */
  failure: unknown;
}

export interface ActionCalls<Args extends unknown[], Result> {
  run: Action<Args, Result>;
  /** For handlers that don't wait: the failure is in the state. */
  dispatch(...args: Args): void;
  /** Returns whether it worked. */
  attempt(...args: Args): Promise<boolean>;
}

export interface ActionRunner<Args extends unknown[], Result> extends ActionCalls<Args, Result> {
  state: CellView<ActionState<Args>>;
  replaceAction(action: Action<Args, Result>): void;
}

export function createActionRunner<Args extends unknown[], Result>(
  first: Action<Args, Result>,
): ActionRunner<Args, Result> {
  let action = first;
  let newest = 0;
  let pending = 0;
  const state = createCell<ActionState<Args>>({ isPending: false, pendingArgs: null, failure: null });

  const run: Action<Args, Result> = async (...args) => {
    const number = ++newest;
    pending++;
    state.set({ isPending: true, pendingArgs: args, failure: null });
    const settle = (failure: unknown) => {
      const isPending = --pending > 0;
      const { pendingArgs, failure: shown } = state.get();
      state.set({
        isPending,
        pendingArgs: isPending ? pendingArgs : null,
        failure: number === newest ? failure : shown,
      });
    };
    try {
      const result = await action(...args);
      settle(null);
      return result;
    } catch (error) {
      settle(error);
      throw error;
    }
  };
  const attempt = (...args: Args) =>
    run(...args).then(
      () => true,
      () => false,
    );

  return {
    state,
    replaceAction(next) {
      action = next;
    },
    run,
    dispatch(...args) {
      attempt(...args).catch((error: unknown) => captureError(error, { area: 'action' }));
    },
    attempt,
  };
}
