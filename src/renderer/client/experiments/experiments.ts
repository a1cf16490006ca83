import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';
import type { ClientSession } from '../clientModule.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export interface ExperimentsStore {
  /** Null until the host has any. */
  snapshots: CellView<PageExperiments | null>;
  /** The host was asked, whatever it answered. */
  snapshotReadSettled: CellView<boolean>;
  /** The values were made for whoever is signed in. */
  hasSnapshotForSession(): boolean;
  whenFirstSnapshot(): Promise<PageExperiments>;
  isGateOn(gate: string): boolean;
  /** The user came to see what the gate decides. */
  logGateExposure(gate: string): void;
  /** The same for values that the backend has set. */
  logConfigExposure(config: string): void;
  ask(): void;
  /** Ends when the host has the values of whoever is signed in, or has asked for them in vain. */
  restore(): Promise<void>;
  dispose(): void;
}

export interface ExperimentsDeps {
  desktop: Pick<
    DesktopClient,
    | 'initialExperimentsSnapshot'
    | 'subscribe'
    | 'getExperimentsSnapshot'
    | 'exposeFeatureGate'
    | 'exposeDynamicConfig'
  >;
  session: Pick<ClientSession, 'accountSlot'>;
}

export function createExperimentsStore({ desktop, session }: ExperimentsDeps): ExperimentsStore {
  const snapshots = createCell(desktop.initialExperimentsSnapshot, { name: 'experiments' });
  const readSettled = createCell(snapshots.get() !== null);
  const first = Promise.withResolvers<PageExperiments>();
  const exposed = new Set<string>();
  // The next account sees them anew.
  const stopFollowing = session.accountSlot.subscribe(() => exposed.clear());
  const install = (snapshot: PageExperiments) => {
    snapshots.set(snapshot);
    readSettled.set(true);
    first.resolve(snapshot);
  };
  const initial = snapshots.get();
  if (initial) first.resolve(initial);
  let changes = 0;
  const stopListening = desktop.subscribe({
    'experiments-changed'(snapshot) {
      changes++;
      install(snapshot);
    },
  });
  const report = (error: unknown) => captureError(error, { area: 'experiments', level: 'warning' });
  let asked = Promise.resolve();

  return {
    snapshots,
    snapshotReadSettled: readSettled,
    hasSnapshotForSession: () => snapshots.get()?.accountSlot === session.accountSlot.get(),
    whenFirstSnapshot: () => first.promise,
    isGateOn: (gate) => snapshots.get()?.featureGates[gate] === true,
    logGateExposure(gate) {
      if (exposed.has(gate)) return;
      exposed.add(gate);
      desktop.exposeFeatureGate({ name: gate }).catch(report);
    },
    logConfigExposure(config) {
      if (exposed.has(config)) return;
      exposed.add(config);
      desktop.exposeDynamicConfig({ name: config }).catch(report);
    },
    ask() {
      const changesBefore = changes;
      // What the page began with may have changed before it listened.
      asked = desktop.getExperimentsSnapshot().then(
        (snapshot) => {
          if (changes === changesBefore) install(snapshot);
        },
        (error: unknown) => {
          readSettled.set(true);
          report(error);
        },
      );
    },
    restore: () => asked,
    dispose() {
      stopListening();
      stopFollowing();
    },
  };
}
