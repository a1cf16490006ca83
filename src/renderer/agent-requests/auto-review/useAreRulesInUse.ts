import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

/** Whether a rule that the user saves now would count. Not before that is known. */
export function useAreRulesInUse(): boolean {
  const { autoReviewInstructions, teamPolicy } = useClient();
  useEffect(() => {
    void autoReviewInstructions.load();
    void teamPolicy.load();
  }, [autoReviewInstructions, teamPolicy]);
  const isOn = shownValue(useStore(autoReviewInstructions.snapshots))?.isEnabled;
  const policy = shownValue(useStore(teamPolicy.snapshots));
  if (policy === undefined) return false;
  return (
    (isOn || policy.autoReviewTeamEnforced) === true && policy.autoReviewRulesInEffect.kind !== 'replaces'
  );
}
