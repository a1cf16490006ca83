import { join } from 'node:path';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { lazy } from '../../foundation/lazy.ts';
import { endLostConnections } from '../../foundation/network/lostConnections.ts';
import { ownAddresses } from '../../foundation/network/ownAddresses.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { AccountTracker } from '../accounts/accountTracker.ts';
import type { MachineRoster } from '../../contracts/host/machines.ts';
import type { HostArea } from '../hostArea.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { createAccountHandover } from './accountHandover.ts';
import { type BoxLink, type BoxLinkDeps, createBoxLink } from './boxLink.ts';
import { followBoxMigration } from './boxMigrationWatch.ts';
import { computerHandlers } from './computerHandlers.ts';
import { boxClient } from './connection/backendConnector.ts';
import { type BoxRecovery, createRecreateComputerHandlers } from './connection/boxRecovery.ts';
import { createControlExecutors, type ServerBots } from './coordinator/controlExecutors.ts';
import { type CoordinatorMainDataLegs, createMainDataLegs } from './coordinator/mainDataLegs.ts';
import { type CoordinatorLink, createCoordinatorLink } from './coordinatorLink.ts';
import { createDaemonLink } from './daemonLink.ts';
import { type ConnectivityEdges, createConnectivityEdges } from './presence/connectivityEdges.ts';
import { lookOutForRebuilds } from './rebuildLookout.ts';
import { createReconnecting, type Reconnecting } from './reconnecting.ts';
import { createHostSettingsSync, type HostSettingsSync } from './settings/hostSettingsSync.ts';
import { boxMigrationTelemetry } from './telemetry/boxMigrationTelemetry.ts';
import { sendRecord, settingsResyncedRecord } from './telemetry/boxRecords.ts';
import { createBoxVisibilityRecorder } from './telemetry/boxVisibility.ts';
import { createUpgradeSchedule } from './upgradeSchedule.ts';

/** The user's box, and the processes on this computer that work with it. */
export interface BoxArea
  extends HostArea,
    BoxLink,
    Pick<CoordinatorLink, 'onBoxStream' | 'onCoordinatorReport'>,
    Pick<Reconnecting, 'noteAccess'> {
  /** Whose box it is. What is meant for another account must not be sent there. */
  accountScope(): AccountScope | undefined;
  /** Starts the coordinator. Until then, the pages' requests for a port wait. */
  startCoordinator(): void;
  legs: CoordinatorMainDataLegs;
  recovery: BoxRecovery;
  connectivity: ConnectivityEdges;
  hostSettings: HostSettingsSync;
  /** Tells the box whether the user looks at the app. */
  syncWindowFocused(): Promise<void>;
}

export interface BoxAreaDeps extends Omit<BoxLinkDeps, 'accounts' | 'legs' | 'noteBackendObservation'> {
  tracker: AccountTracker;
  telemetry: Telemetry;
  /** Null while the account has no list of its computers. */
  readMachines(): Promise<MachineRoster | null>;
  onCurrentMachinePermissionAdopted(): void;
  serverBots: ServerBots | null;
  /** Scripts of the child processes. */
  scripts?: { coordinator: string; daemon: string };
}

export function createBoxArea(deps: BoxAreaDeps): BoxArea {
  const { core, tracker: accounts, telemetry } = deps;
  const { runtime, clock, settings, crashReports, getMachineId } = core;
  const { facts, life, system } = runtime;
  const scriptOf = (name: string) => join(facts.resourcesFolder, 'host', `${name}.js`);
  const scripts = deps.scripts ?? {
    coordinator: scriptOf('node-agent-coordinator'),
    daemon: scriptOf('local-exec-daemon'),
  };
  const onProblem = (problem: string) =>
    reportDesktopEdgeFailure('coordinator-port', 'protocol', new Error(problem));

  const accountScope = () => accounts.current()?.scope;
  const legs = createMainDataLegs({ accountScope, onProblem });
  const tellCoordinator = async (tell: () => Promise<unknown>) => {
    if (legs.hasLiveSession()) await tell();
  };
  const connectivity = createConnectivityEdges({
    isOnline: life.isOnline,
    addresses: ownAddresses,
    onSuspend: (fn) => system.power.on('suspend', fn),
    onResume: (fn) => system.power.on('resume', fn),
    onNetworkReturn: () => tellCoordinator(legs.legs.noteNetworkReturn),
    onRecheckRouting: (now) => void endLostConnections(now),
    onBackendReturn: () => tellCoordinator(legs.legs.noteBackendReturn),
    clock,
  });
  const link = createBoxLink({
    ...deps,
    accounts,
    legs,
    noteBackendObservation: connectivity.noteBackendObservation,
  });
  const { connector, presence, connections } = link;
  const daemons = createDaemonLink({ core, telemetry, script: scripts.daemon });
  const coordinatorRetired = createListeners<[]>();
  const securityKey = lazy(async () =>
    (await import('../desktop/security-key/securityKeyWindow.ts')).createSecurityKeyWindow({
      windows: runtime.windows,
      texts: core.texts,
      isEnabled: settings.getWebauthnProxyEnabled,
      onAskerGone: coordinatorRetired.add,
    }),
  );

  const syncWindowFocused = () =>
    tellCoordinator(() =>
      legs.backgroundLegs.setWindowFocused({
        focused: runtime.windows.all().some(({ state }) => state.isFocused) && !system.power.isLocked(),
      }),
    );
  const hostSettings = createHostSettingsSync({
    ...deps,
    legs,
    settings,
    boxAccountScope: accountScope,
    getMachineId,
    syncWindowFocused,
    onResynced: (resync) => sendRecord(telemetry, settingsResyncedRecord(resync)),
    clock,
  });

  const coordinator = createCoordinatorLink({
    ...deps,
    legs,
    connectivity,
    script: scripts.coordinator,
    executorsFor: (account) =>
      createControlExecutors(account, {
        ...deps,
        accounts,
        connector,
        presence,
        daemons,
        securityKey,
        crashReports,
      }),
    onLaunched: presence.clientPause.reapplyAfterCoordinatorLaunch,
    onRetired: coordinatorRetired.tell,
    onProblem,
  });
  const backendClient = () => boxClient(deps.access);
  const reconnect = () => tellCoordinator(legs.legs.reconnectGateway);
  const reconnecting = createReconnecting({ reconnect, forgetBlock: () => connector.forgetBlock?.() });
  const migration = followBoxMigration({
    client: backendClient,
    onEvent(event) {
      core.emitToPages('box-migration-changed', event);
      reconnecting.noteMigration(event);
    },
    telemetry,
    clock,
  });
  const stopLookingOut = lookOutForRebuilds({
    migration,
    onBoxStream: coordinator.onBoxStream,
    hasAccount: () => accounts.current() !== null,
    phase: presence.phase,
  });
  coordinator.onBoxStream((isLive) => {
    reconnecting.noteStream(isLive);
    if (!isLive) return;
    presence.awayPark.notePhase('settled');
    void hostSettings.resync();
  });
  const handover = createAccountHandover({
    accounts,
    coordinators: coordinator.runtime,
    daemons,
    onDeparted() {
      migration.reset();
      reconnecting.noteAccountDeparted();
      connections.noteAccountDeparted();
      connector.forgetLocalExecBoxCredential?.();
    },
    onArriving: () => presence.awayPark.begin({ isEmpty: settings.getBoxRosterCensus() === 0 }),
    onArrived: migration.look,
  });

  const recovery = createRecreateComputerHandlers({
    accounts,
    connector,
    noteRecreateAccepted(operationId) {
      // The connection to the old box leads nowhere now.
      connections.dropObservedConnection();
      migration.follow(operationId);
    },
  });

  return {
    name: 'box',
    handlers: [
      {
        getBoxHostPhase: async () => presence.phase(),
        noteNetworkChange: async () => connectivity.check(),
        reportBoxVisibility: createBoxVisibilityRecorder(
          boxMigrationTelemetry(telemetry, coordinator.streams.openReconnectId),
          clock,
        ),
      },
      computerHandlers({
        recovery,
        migration,
        upgradeSchedule: createUpgradeSchedule(backendClient),
        reconnect,
        updateForeverBox: legs.legs.updateForeverBox,
        emitUpdateComputerDispatched: (requestId) =>
          core.emitToPages('update-computer-dispatched', { requestId }),
      }),
    ],
    ...link,
    accountScope,
    legs,
    connectivity,
    hostSettings,
    recovery,
    onBoxStream: coordinator.onBoxStream,
    onCoordinatorReport: coordinator.onCoordinatorReport,
    syncWindowFocused,
    // The coordinator watches the backend as a member of one team.
    noteTeamChanged() {
      // A coordinator that leaves with its account needn't hear this: the next one begins in the new team.
      let isRetired = false;
      const stop = coordinatorRetired.add(() => {
        isRetired = true;
      });
      tellCoordinator(legs.legs.noteTeamChanged)
        .catch((error: unknown) => {
          if (!isRetired) reportDesktopEdgeFailure('coordinator-port', 'team-changed', error);
        })
        .finally(stop);
    },
    noteAccountDeparted: handover.depart,
    noteAccess: reconnecting.noteAccess,
    startCoordinator() {
      coordinator.broker.serveFrom(coordinator.runtime);
      presence.publishPhasesTo({
        notePhase: (phase) => core.emitToPages('box-host-phase-changed', { phase }),
      });
      accounts.follow((account) => account && void handover.arrive(account));
    },
    dispose() {
      void coordinator.runtime.stop();
      stopLookingOut();
      migration.reset();
      legs.dispose();
      presence.dispose();
      connectivity.dispose();
    },
  };
}
