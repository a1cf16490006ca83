import type { ServerBoxState } from '../../../contracts/coordinator/watchChanges.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { SelectionStore } from '../selection/selection.ts';
import { pollBoxMigrationStatus } from './boxMigration.ts';
import { boxPhaseOf } from './boxStatus.ts';
import type { ConnectionMembers } from './connectionModule.ts';
import type { BoxRoster } from './forever-box/boxRecords.ts';
import { createForeverBoxStore } from './forever-box/foreverBoxStore.ts';
import { createComputerRebuildStore } from './rebuild/computerRebuild.ts';
import { createRebuildWatches } from './rebuild/rebuildWatches.ts';
import { createTeachRecordingStore } from './teachRecording.ts';
import { createComputerUpgradeScheduleStore } from './upgradeSchedule.ts';

const SCHEDULED_UPDATES_GATE = 'tamb_scheduled_computer_updates';

interface ComputerDeps extends ModuleDeps, ConnectionMembers {
  roster: BoxRoster;
  selection: Pick<SelectionStore, 'snapshots'>;
  experiments: { snapshots: CellView<Pick<PageExperiments, 'featureGates'> | null> };
}

/** The Bots' computers, and the rebuilds of the box that holds them. */
export function createComputerModule(deps: ComputerDeps) {
  const { desktop, roster, selection, experiments, boxHostPhase } = deps;
  const connection = deps.connection.snapshots;
  const foreverBox = createForeverBoxStore(deps);
  const boxMigration = pollBoxMigrationStatus(desktop);
  const computerUpgradeSchedule = createComputerUpgradeScheduleStore(deps);
  const teachRecording = createTeachRecordingStore(deps);
  const serverBoxState = createCell<ServerBoxState | null>(null, { name: 'server-box-state' });
  const computerRebuild = createComputerRebuildStore({
    ...deps,
    migration: boxMigration,
    shouldAcknowledgeTerminalOnUpdate: computerUpgradeSchedule.shouldAcknowledgeTerminalOnUpdate,
    afterUpdate() {
      void computerUpgradeSchedule.refresh();
      foreverBox.noteReconnect();
    },
  });
  const watches = createRebuildWatches({
    ...deps,
    rebuild: computerRebuild,
    migration: boxMigration,
    connection,
  });

  const observeBox = () => {
    const { agents, agentsById } = roster.snapshots.get();
    const { isStreamLive, isBoxAsleep } = connection.get();
    const status = foreverBox.getMostRecentStatus();
    const server = serverBoxState.get();
    const hostPhase = boxHostPhase.snapshots.get();
    // A box that sends events is up, whatever the computer of a single Bot does.
    const livePhase = boxPhaseOf(status) === 'pulling' ? 'pulling' : 'running';
    computerRebuild.observe(
      {
        boxId: status?.agentId ?? agents.rows.find(({ isGroup }) => !isGroup)?.id ?? null,
        boxPhase: isStreamLive ? livePhase : server?.runState === 'starting' ? 'starting' : 'off',
        pullPercent: status?.pull?.percent ?? null,
        imageUpdateAvailable: server?.isImageUpdateAvailable ?? status?.imageUpdateAvailable ?? false,
        isConnected: isStreamLive,
        isParked: isBoxAsleep || hostPhase === 'asleep' || hostPhase === 'away',
      },
      { isCurrentGroup: agentsById.get(selection.snapshots.get().currentAgentId ?? '')?.isGroup === true },
    );
  };
  let wasLive = false;
  /** A recording may have begun before this window did, or have ended with its box. */
  const followRecording = () => {
    const { isStreamLive } = connection.get();
    // After a failure the last status stands.
    if (isStreamLive && !wasLive) teachRecording.refresh().catch(() => {});
    wasLive = isStreamLive;
  };
  const followGate = () =>
    computerUpgradeSchedule.setEnabled(
      experiments.snapshots.get()?.featureGates[SCHEDULED_UPDATES_GATE] === true,
    );
  const observed: readonly CellView<unknown>[] = [
    roster.snapshots,
    selection.snapshots,
    connection,
    boxHostPhase.snapshots,
    foreverBox.versionSnapshots,
    serverBoxState,
  ];
  const ports: RootPorts = {
    sourceEvents: {
      'forever-box-status': foreverBox.ingestStatus,
      'computer-actions': foreverBox.ingestComputerActions,
      'box-state': (state) => serverBoxState.set(state),
    },
  };

  return {
    members: {
      foreverBox,
      boxMigration,
      computerUpgradeSchedule,
      computerRebuild,
      teachRecording,
      serverBoxState: serverBoxState as CellView<ServerBoxState | null>,
      ...watches.members,
    },
    ports,
    lifecycle: combineLifecycles(
      foreverBox,
      boxMigration,
      computerUpgradeSchedule,
      computerRebuild,
      teachRecording,
      watches.lifecycle,
      connection.subscribe(followRecording),
      { connect: followGate, reset: () => serverBoxState.set(null) },
      { connect: observeBox },
      experiments.snapshots.subscribe(followGate),
      ...observed.map((cell) => cell.subscribe(observeBox)),
      desktop.subscribe({ 'box-migration-changed': boxMigration.ingestBoxMigration }),
    ),
  };
}
