import { useEffect } from 'react';
import { matchesGeneratedGroupName } from '../../../foundation/model/bots/generatedGroupName.ts';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useMainSessionId } from '../../client/selection/useViewedSessionId.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** Groups that count as named by the user, though their name is only the list of their members. */
function stampedRoomsOf({ agents, agentsById }: RosterSnapshot, accountName: string | null) {
  const { primary } = listStylesOf(texts.get().locale);
  return agents.rows.flatMap(({ id, name, isGroup, namedBy, memberIds }) => {
    if (!isGroup || namedBy !== 'user' || memberIds.length === 0) return [];
    const rest = memberIds.flatMap((memberId) => agentsById.get(memberId)?.name ?? []);
    const isGenerated =
      rest.length === memberIds.length &&
      [null, accountName].some((first) => matchesGeneratedGroupName(name, { first, rest }, primary));
    return isGenerated ? { id, generatedName: name } : [];
  });
}

/** What the launcher has to know, or put right, while it is closed. */
export function useLauncherUpkeep(agentId: string | null): void {
  const { launcher, roster, auth, transcript } = useClient();
  const { hasEntries, isSettled } = useStoreSelector(roster.snapshots, (now) => ({
    hasEntries: Boolean(now.agentsById.get(agentId ?? '')?.lastMessageId),
    isSettled: now.hasCompleteRoster && now.hasSettledSources,
  }));
  const isTranscriptErrored = useStoreSelector(
    transcript.snapshotsFor(agentId ?? '', { sessionId: useMainSessionId(agentId) }),
    ({ read }) => read.status === 'failed',
  );
  useEffect(() => {
    if (agentId !== null) launcher.noteChatContent({ agentId, hasEntries, isTranscriptErrored });
  }, [launcher, agentId, hasEntries, isTranscriptErrored]);
  useEffect(() => {
    const { status } = auth.snapshots.get();
    if (!isSettled || status.kind !== 'logged-in') return;
    const rooms = stampedRoomsOf(roster.snapshots.get(), status.displayName ?? null);
    if (rooms.length > 0) reportOutcome('generated-room-names', roster.clearGeneratedRoomNameStamps(rooms));
  }, [roster, auth, isSettled]);
}
