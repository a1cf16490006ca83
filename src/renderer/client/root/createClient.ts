import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { accountSlotOf } from '../account/auth.ts';
import { createRestoreReport } from '../account/restoreReport.ts';
import { type ActInAppOptions, wireActInApp } from '../act-in-app/wireActInApp.ts';
import { type Client, createModules } from '../client.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { LastWrites } from '../persistence/lastWrites.ts';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { popoutRegistry } from '../persistence/popoutRegistry.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { createClientCallFailureTracker, withClientCallTelemetry } from '../telemetry/callFailures.ts';
import { createReports } from '../telemetry/reports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { createPortCoordinator } from '../transport/portCoordinator.ts';
import { reissueAfterPort } from '../transport/reissueAfterPort.ts';
import { createAccountChanges } from './accountChange.ts';
import { portsNamed } from './callPorts.ts';
import { type AccountReadings, deriveEnabledFeatures } from './enabledFeatures.ts';
import { wireTranscriptFeedObservers } from './feedObservers.ts';
import { createSession } from './session.ts';
import { followSource } from './sourceEvents.ts';
import { createFocusCatchUp } from './windowFocus.ts';

export interface ClientOptions extends ActInAppOptions {
  desktop: DesktopClient;
  ports: DesktopBridge['ports'];
  /** Where an older version kept what the host keeps now. */
  olderStorage?: Storage | null;
  lastWrites?: LastWrites;
  connectivity?: ModuleDeps['connectivity'];
  loadCommerceRuntime?: ModuleDeps['loadCommerceRuntime'];
  clock?: Clock;
}

/** Builds the one client of a window, which follows whoever signs in. */
export function createClient(options: ClientOptions): { client: Client; dispose(): void } {
  const { desktop, olderStorage = null, lastWrites } = options;
  const { connectivity, loadCommerceRuntime, clock = realClock } = options;
  const control = createSession();
  const { session } = control;
  desktop.followSession(control);
  const ports = createPortCoordinator({ ports: options.ports, accountSlot: session.accountSlot.get, clock });
  // Until it is known who is signed in, no port is anybody's.
  ports.beginIdentityChange();
  const reports = createReports(desktop);
  const callFailures = createClientCallFailureTracker({ reports, clock });
  const source = withClientCallTelemetry(reissueAfterPort(ports.source, session), callFailures, session);
  const persistence = createClientPersistence(desktop, olderStorage, lastWrites);
  const slices = createSliceRegistry({ store: persistence, report: reports.reportClientFailure, clock });
  const registry = desktop.popoutAgentId === null ? slices : popoutRegistry(slices);

  const { modules, members } = createModules(
    {
      desktop,
      source,
      registry,
      clock,
      session,
      leaveAccount: control.leaveAccount,
      reports,
      legacyPersistence: olderStorage,
      connectivity,
      loadCommerceRuntime,
    },
    ports.source,
  );
  const { auth, experiments, roster, desktopWindow } = members;
  const restoreReport = createRestoreReport({ clock, ship: reports.reportClientFailure });
  const changes = createAccountChanges({ ports, control, persistence, modules, restoreReport });
  const events = followSource(ports.source, modules, session);
  const focus = createFocusCatchUp({
    modules,
    clock,
    isActive: () => changes.boot.get().status === 'ready' && session.accountSlot.get() !== null,
    isGateOn: experiments.isGateOn,
  });
  const readings = portsNamed(modules, 'featureReadings');
  const { enabledFeatures, stop: stopDeriving } = deriveEnabledFeatures(
    [experiments.snapshots, roster.snapshots, ...readings],
    () => ({
      ...readings.reduce<AccountReadings>((all, cell) => Object.assign(all, cell.get()), {}),
      experiments: experiments.snapshots.get(),
      hasAgents: roster.snapshots.get().agents.rows.length > 0,
    }),
  );

  let followed: string | null | undefined;
  const followAccount = () => {
    const slot = accountSlotOf(auth.snapshots.get());
    if (slot === undefined || slot === followed) return;
    followed = slot;
    void changes.enter(slot);
  };
  const stops = [
    wireTranscriptFeedObservers(members, modules),
    auth.snapshots.subscribe(followAccount),
    session.accountSlot.subscribe(callFailures.reset),
    desktopWindow.subscribeWindowFocus(focus.handleWindowFocus),
    desktop.subscribe({
      'mivren-team-changed'(change) {
        focus.noteTeamChanged();
        for (const note of portsNamed(modules, 'noteTeamChanged')) note(change);
      },
    }),
  ];
  followAccount();

  const client: Client = {
    ...members,
    desktop,
    source,
    clock,
    reports,
    boot: changes.boot,
    accountSlot: session.accountSlot,
    accountScope: session.accountScope,
    async storeLastWrites() {
      const writes = portsNamed(modules, 'storeLastWrites').map(async (store) => store());
      await Promise.all([...writes, registry.shared.settled()]);
    },
    enabledFeatures,
  };
  const everything = combineLifecycles(
    ports,
    ...modules.map(({ lifecycle }) => lifecycle),
    events.dispose,
    stopDeriving,
    ...stops,
    wireActInApp(client, options) ?? {},
    control,
  );
  return { client, dispose: everything.dispose };
}
