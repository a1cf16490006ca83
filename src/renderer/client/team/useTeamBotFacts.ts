import { shownValue } from '../../../foundation/resources/readState.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useFeatureGate } from '../experiments/featureGates.ts';
import { text } from '../sharing/messages.ts';
import { MULTIPLAYER_GATE } from '../transcript/viewedSession.ts';
import { useClient } from '../useClient.tsx';
import { useWorkingTeamId } from './useTeams.ts';

export const useHasTeam = (): boolean => useWorkingTeamId() !== null;

export function useTeamBotsAvailable(): boolean {
  const hasTeam = useHasTeam();
  return useFeatureGate(MULTIPLAYER_GATE) && hasTeam;
}

/** Why the team's policy doesn't let the user share, or null when it does. */
export function useSharingDisabledReason(): string | null {
  const say = useTranslate();
  const policy = shownValue(useStore(useClient().teamPolicy.snapshots));
  return policy?.teamBotSharingAllowed === false ? say(text.sharingHeld) : null;
}

export const useIsInPlaceShareOn = (): boolean =>
  useStoreSelector(useClient().enabledFeatures, ({ gates }) => gates.has('orvo_bot_in_place_share'));
