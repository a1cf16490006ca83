import { useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { type Action, type ActionCalls, type ActionState, createActionRunner } from './actionRunner.ts';

/** Runs a store's command for a control, and tells what the control has to show of it. */
export function useAction<Args extends unknown[], Result>(
  action: Action<Args, Result>,
): ActionCalls<Args, Result> & ActionState<Args> {
  const [runner] = useState(() => createActionRunner(action));
  useLayoutEffect(() => runner.replaceAction(action), [runner, action]);
  const state = useStore(runner.state);
  const { run, dispatch, attempt } = runner;
  return useMemo(() => ({ run, dispatch, attempt, ...state }), [run, dispatch, attempt, state]);
}
