import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { captureError } from '../../platform/errorReports.ts';
import { accountSlotOf } from '../account/auth.ts';
import { type Client, createModules } from '../client.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { createPortCoordinator } from '../transport/portCoordinator.ts';
import { reissueAfterPort } from '../transport/reissueAfterPort.ts';
import { createAccountChanges } from './accountChange.ts';
import { portsNamed } from './callPorts.ts';
import { deriveEnabledFeatures } from './enabledFeatures.ts';
import { createSession } from './session.ts';
import { followSource } from './sourceEvents.ts';
import { createFocusCatchUp } from './windowFocus.ts';

export interface ClientOptions {
  desktop: DesktopClient;
  ports: DesktopBridge['ports'];
  /** Where an older version kept what the host keeps now. */
  olderStorage?: Storage | null;
  clock?: Clock;
}

/** Builds the one client of a window, which follows whoever signs in. */
export function createClient(options: ClientOptions): { client: Client; dispose(): void } {
  const { desktop, olderStorage = null, clock = realClock } = options;
  const control = createSession();
  const { session } = control;
  const ports = createPortCoordinator({ ports: options.ports, accountSlot: session.accountSlot.get, clock });
  // Until it is known who is signed in, no port is anybody's.
  ports.beginIdentityChange();
  const source = reissueAfterPort(ports.source, session);
  const persistence = createClientPersistence(desktop, olderStorage);
  const registry = createSliceRegistry({
    store: persistence,
    report(report) {
      desktop
        .reportClientFailure(report)
        .catch((error: unknown) => captureError(error, { area: 'client-persistence', level: 'warning' }));
    },
  });

  const { modules, members } = createModules({ desktop, source, registry, clock, session }, ports.source);
  const { auth, experiments, roster, desktopWindow } = members;
  const changes = createAccountChanges({ ports, control, persistence, modules });
  const events = followSource(ports.source, modules, session);
  const focus = createFocusCatchUp({
    modules,
    clock,
    isActive: () => changes.boot.get().status === 'ready' && session.accountSlot.get() !== null,
    isGateOn: experiments.isGateOn,
  });
  const { enabledFeatures, stop: stopDeriving } = deriveEnabledFeatures(
    [experiments.snapshots, roster.snapshots],
    () => ({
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
    auth.snapshots.subscribe(followAccount),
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
    boot: changes.boot,
    accountSlot: session.accountSlot,
    enabledFeatures,
  };
  const everything = combineLifecycles(
    ports,
    ...modules.map(({ lifecycle }) => lifecycle),
    events.dispose,
    stopDeriving,
    ...stops,
    control,
  );
  return { client, dispose: everything.dispose };
}
