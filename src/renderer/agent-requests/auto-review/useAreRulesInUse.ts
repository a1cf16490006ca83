import { useEffect } from 'react';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const isUnread = (state: ReadState<unknown>) =>
  state.status === 'empty' || (state.status === 'loading' && shownValue(state) === undefined);

/** Whether a rule that the user saves now would count. Undefined until that is known. */
export function useAreRulesInUse(): boolean | undefined {
  const { autoReviewInstructions, teamPolicy } = useClient();
  useEffect(() => {
    void autoReviewInstructions.load();
    void teamPolicy.load();
  }, [autoReviewInstructions, teamPolicy]);
  const rules = useStore(autoReviewInstructions.snapshots);
  const policyRead = useStore(teamPolicy.snapshots);
  if (isUnread(rules) || isUnread(policyRead)) return undefined;
  const policy = shownValue(policyRead);
  if (policy === undefined) return false;
  return (
    (shownValue(rules)?.isEnabled || policy.autoReviewTeamEnforced) === true &&
    policy.autoReviewRulesInEffect.kind !== 'replaces'
  );
}
