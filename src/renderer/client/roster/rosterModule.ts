import type { SelectedTeam } from '../../../contracts/host/teams.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ConnectionMembers, ConnectionPorts } from '../box/connectionModule.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { ExperimentsStore } from '../experiments/experiments.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { TeamStore } from '../team/team.ts';
import { MULTIPLAYER_GATE } from '../transcript/viewedSession.ts';
import { createDisplayedRoster } from './displayedRoster.ts';
import { createMainAgentStore, type MainAgentStore } from './mainAgent.ts';
import type { RosterSnapshot } from './rosterSnapshot.ts';
import { createRosterStore, type RosterStore } from './rosterStore.ts';
import {
  createCompletedRunCounts,
  createRunningSince,
  createSettledNonces,
  type RunFactStore,
  type RunningSince,
} from './runFacts.ts';

export interface RosterMembers {
  roster: RosterStore;
  displayedRoster: CellView<RosterSnapshot>;
  mainAgent: MainAgentStore;
  settledNoncesByAgent: RunFactStore<readonly string[]>;
  completedRunCounts: RunFactStore<number>;
  runningSince: RunFactStore<RunningSince>;
}

const MAX_TEAM_REFETCH_JITTER_MS = 1_000;

export function createRosterModule(
  deps: ModuleDeps &
    ConnectionMembers &
    ConnectionPorts & { experiments: ExperimentsStore; team: Pick<TeamStore, 'snapshots'> },
): ClientModule<RosterMembers, RootPorts> {
  const { source, desktop, registry, clock, session, experiments } = deps;
  const isTeamGateOff = () => experiments.hasSnapshotForSession() && !experiments.isGateOn(MULTIPLAYER_GATE);
  const roster = createRosterStore({
    source,
    desktop,
    registry,
    clock,
    isTeamGateOff,
    resyncHooks: deps.reconciliation.rosterResyncHooks,
    teamAgentEventRefetchJitterMs: () => Math.random() * MAX_TEAM_REFETCH_JITTER_MS,
  });
  const displayed = createDisplayedRoster({ ...deps, roster });
  const mainAgent = createMainAgentStore(deps);
  const watched = { roster: roster.snapshots, clock };
  const runFacts = {
    settledNoncesByAgent: createSettledNonces(watched),
    completedRunCounts: createCompletedRunCounts(watched),
    runningSince: createRunningSince(watched),
  };

  let teamChanges = 0;
  const noteTeam = ({ selectedTeamId }: SelectedTeam) =>
    roster.noteOpenTeam({ kind: 'known', teamId: selectedTeamId });
  let asked: { team: Promise<SelectedTeam>; changesBefore: number } | null = null;
  const askForTeam = (accountSlot: string | null) => {
    asked =
      accountSlot === null ? null : { team: desktop.getMivrenSelectedTeam(), changesBefore: teamChanges };
    // `restoreTeam` reports a failure.
    asked?.team.catch(() => {});
  };
  /** The host knows the team without the network, so the saved roster is there for the first paint. */
  const restoreTeam = async () => {
    if (!asked) return;
    const { team, changesBefore } = asked;
    const scope = session.accountScope();
    try {
      const selected = await team;
      if (!scope.aborted && teamChanges === changesBefore) await noteTeam(selected);
    } catch (error) {
      captureError(error, { area: 'roster', level: 'warning' });
    }
  };
  /** Writes that end with the account take their changes back, so those are kept before. */
  const keepOnLeaving = () => void onAbort(session.accountScope(), () => void roster.keepUnsent());
  /** Should that read fail, the team store goes on asking. */
  const followTeam = () => {
    const team = shownValue(deps.team.snapshots.get());
    if (team) void noteTeam(team);
  };

  const noteServerRosterChanged = () => roster.noteServerRosterChanged({ jitterTeamAgentRefetch: true });
  const transport = source.subscribeTransportState(
    (state) => state === 'down' && roster.withdrawLiveStates(),
  );

  return {
    members: { roster, displayedRoster: displayed.snapshots, mainAgent, ...runFacts },
    ports: {
      sourceEvents: {
        'agents-event': roster.ingestAgentsEvent,
        'agents-roster-seed': roster.ingestSeed,
        'server-agent-state': roster.ingestActivity,
        'team-agent-state': roster.ingestActivity,
      },
      noteTeamChanged(change) {
        teamChanges++;
        if (change.kept) return;
        mainAgent.retry();
        // The other team may have no access to the box, which only a read tells.
        roster.refresh();
      },
      noteAgentChanged: noteServerRosterChanged,
      noteServerResync() {
        noteServerRosterChanged();
        mainAgent.retry();
      },
      noteServerField: { mainAgent: mainAgent.noteChanged, mainAgentRole: mainAgent.retry },
      noteEveryFocus: ({ sinceMs }) => roster.refreshTeamAgentsUnlessReadSince(sinceMs),
      healFailedReads: roster.heal,
      storeLastWrites: roster.keepUnsent,
    },
    lifecycle: combineLifecycles(
      { ...roster, noteWindowFocus: roster.refresh },
      { ask: askForTeam, restore: restoreTeam, connect: keepOnLeaving },
      { ...mainAgent, noteReconnect: mainAgent.noteChanged },
      ...Object.values(runFacts),
      experiments.snapshots.subscribe(roster.noteTeamGateChanged),
      deps.team.snapshots.subscribe(followTeam),
      transport.dispose,
      displayed,
    ),
  };
}
