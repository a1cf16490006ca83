import { useEffect, useReducer } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { useMainAgent } from '../../client/roster/useMainAgent.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { mainAgentChooserReducer, NOT_OFFERED } from './chooserState.ts';

const MAIN_GATE = 'tamb_orvo_main_agent';
const FORCE_GATE = 'tamb_orvo_force_main_agent_selection';

/** Offers a main Bot to users who have none. Newcomers are left in peace until their next start. */
export function useMainAgentChooser() {
  const { firstRun } = useClient();
  const pointer = useMainAgent();
  const isMainOn = useFeatureGate(MAIN_GATE);
  const isForced = useFeatureGate(FORCE_GATE);
  const isFinished = useStore(firstRun.onboardingFinished);
  const isNewcomer = useStore(firstRun.onboardedThisSession);
  const logExposure = useLogGateExposure();
  const [state, send] = useReducer(mainAgentChooserReducer, NOT_OFFERED);

  const lacksMain = pointer.kind === 'known' && pointer.agentId === null;
  const isConcerned = isFinished && !isNewcomer && lacksMain;
  const isEligible = isConcerned && isMainOn && isForced;

  useEffect(() => {
    if (pointer.kind === 'unknown') send({ kind: 'pointerUnknown' });
    else send({ kind: 'pointerKnown', agentId: pointer.agentId });
    if (isEligible) send({ kind: 'eligible' });
  }, [pointer, isEligible, state]);
  useEffect(() => {
    if (!isConcerned) return;
    logExposure(MAIN_GATE);
    if (isMainOn) logExposure(FORCE_GATE);
  }, [isConcerned, isMainOn, logExposure]);

  return isEligible && state.kind === 'open' && { state, send };
}
