import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';
import { placeFailures } from './failedChats.ts';
import { createMissedFailures } from './missedFailures.ts';
import { createNotice, type Notice } from './notice.ts';
import { createTraysStore, type TraysDeps, type TraysStore } from './trays.ts';

export interface NoticesMembers {
  trays: TraysStore;
  accessLossNotice: Notice<AccessLoss>;
}

export interface AccessLoss {
  /** Taken at once, since the Bot is about to leave the roster. */
  agentName: string | null;
  /** `access-refused`: a prompt of the user's didn't get through. */
  what: 'access' | 'access-refused' | 'group' | 'management';
}

export interface NoticesPorts {
  /** For the outbox: the Bot refused a prompt because the user may no longer talk to it. */
  onNoAccess(agentId: string): void;
}

/** Changes with each turn that fails. */
const failedTurnsOf = (rows: readonly AgentRow[]) =>
  rows
    .flatMap(({ lastTurnSettlement: turn }) => (turn?.outcome === 'failed' ? [turn.turnId] : []))
    .sort()
    .join();

export function createNoticesModule(
  deps: TraysDeps & Pick<RosterMembers, 'roster'> & Pick<TranscriptMembers, 'transcript'>,
): ClientModule<NoticesMembers, RootPorts & NoticesPorts> {
  const { roster } = deps;
  const trays = createTraysStore(deps);
  const missedFailures = createMissedFailures({ ...deps, onMissed: trays.ingestTurnFailure });
  const stopPlacing = placeFailures({ ...deps, trays });
  const accessLossNotice = createNotice<AccessLoss>('access-loss');

  // No event announces a tray of the box. It is there once the turn has settled as failed.
  const failedTurns = viewOf(roster.snapshots, ({ agents }) => failedTurnsOf(agents.rows));
  const stopFollowingTurns = failedTurns.subscribe(() => {
    if (failedTurns.get() !== '') trays.refresh();
  });

  return {
    members: { trays, accessLossNotice },
    ports: {
      onNoAccess: (agentId) =>
        accessLossNotice.raise({
          agentName: roster.agentNow(agentId)?.name ?? roster.departedNameOf(agentId),
          what: 'access-refused',
        }),
      sourceEvents: {
        'turn-failed'(failure) {
          missedFailures.noteHeard(failure);
          trays.ingestTurnFailure(failure);
        },
      },
      healFailedReads() {
        if (trays.snapshots.get().status === 'failed') trays.refresh();
      },
    },
    lifecycle: combineLifecycles(
      { ...trays, connect: trays.refresh, noteReconnect: trays.refresh },
      { reset: accessLossNotice.dismiss },
      missedFailures,
      stopPlacing,
      stopFollowingTurns,
    ),
  };
}
