import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { type BoxAccess, boxAccessOf, isAccessRefused } from '../../client/box/boxAccess.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export interface RosterFailureFacts {
  failure: ClientFailure | null;
  isShowingRestoredRoster: boolean;
  isComputerRebuildLocked: boolean;
}

/** A refusal is always told, a sleeping box only while Bots are missing because of it. The sidebar tells of other failures. */
export function useRosterFailureBanner(facts: RosterFailureFacts): { access: BoxAccess; isShowing: boolean } {
  const { failure, isShowingRestoredRoster, isComputerRebuildLocked } = facts;
  const isListed = useStoreSelector(
    useClient().roster.snapshots,
    ({ hasCompleteRoster }) => hasCompleteRoster,
  );
  const access = boxAccessOf(failure);
  const areBotsMissing = access.kind === 'asleep' && !isListed && !isShowingRestoredRoster;
  return { access, isShowing: !isComputerRebuildLocked && (isAccessRefused(access) || areBotsMissing) };
}
