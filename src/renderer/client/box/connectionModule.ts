import type { CellView } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { type BoxHostPhaseStore, createBoxHostPhaseStore } from './boxHostPhase.ts';
import { type ConnectionStore, createConnectionStore } from './connection.ts';
import { createLineWatch } from './lineWatch.ts';
import { createReconciliationHooks, type ReconciliationHooks } from './reconciliation.ts';
import { createWakeWatch } from './wakeWatch.ts';

export interface ConnectionMembers {
  connection: ConnectionStore;
  boxHostPhase: BoxHostPhaseStore;
  /** The box has left its sleep, and its events don't arrive yet. */
  isBoxWaking: CellView<boolean>;
  /** A line to the Bots is opening, or broke a moment ago. It is mostly up a moment later. */
  isLineSettling: Record<'box' | 'server', CellView<boolean>>;
}

export interface ConnectionPorts {
  refreshHostCapabilities(): Promise<void>;
  reconciliation: ReconciliationHooks;
}

export function createConnectionModule(
  deps: ModuleDeps,
): ClientModule<ConnectionMembers, RootPorts & ConnectionPorts> {
  const { source, desktop, registry, clock, reports, connectivity } = deps;
  const connection = createConnectionStore(registry);
  const boxHostPhase = createBoxHostPhaseStore(deps);
  const wake = createWakeWatch({
    connection: connection.snapshots,
    hostPhase: boxHostPhase.snapshots,
    clock,
  });
  const boxLine = createLineWatch('isStreamLive', connection.snapshots, clock);
  const serverLine = createLineWatch('isServerFeedLive', connection.snapshots, clock);
  const reconciliation = createReconciliationHooks({
    connection,
    clock,
    report: reports.reportReconciliation,
  });
  const refreshes = createStaleGuard();

  const refreshHostCapabilities = async () => {
    const isStale = refreshes.supersede();
    const { reconnectGeneration } = connection.snapshots.get();
    // After a failure the known ones stand, until the stream opens the next time.
    const status = await source.getHostStatus({ includeManagedCapabilities: true }).catch(() => null);
    if (status && !isStale()) connection.noteHostCapabilities(status.capabilities ?? [], reconnectGeneration);
  };

  const transport = source.subscribeTransportState((state) => {
    if (state === 'connected') return connection.noteTransportUp();
    refreshes.invalidate();
    connection.noteTransportDown();
  });
  const followConnectivity = () => connection.noteConnectivity(connectivity?.get() ?? true);
  // Also when the network goes: the host looks every few seconds, and would miss a short gap.
  const tellOfNetwork = () => reportOutcome('connectivity', desktop.noteNetworkChange());
  followConnectivity();

  return {
    members: {
      connection,
      boxHostPhase,
      isBoxWaking: wake.isWaking,
      isLineSettling: { box: boxLine.isSettling, server: serverLine.isSettling },
    },
    ports: {
      refreshHostCapabilities,
      reconciliation,
      sourceEvents: {
        'gateway-stream'(stream) {
          connection.ingestStream(stream);
          if (stream.isLive) void refreshHostCapabilities();
        },
        'box-waking': wake.noteWake,
        'server-feed': connection.ingestServerFeed,
      },
    },
    lifecycle: combineLifecycles(
      { reset: refreshes.invalidate, dispose: refreshes.invalidate },
      { ...connection, reset: connection.clearHostCapabilities },
      boxHostPhase,
      wake,
      boxLine,
      serverLine,
      transport.dispose,
      connectivity?.subscribe(followConnectivity) ?? {},
      connectivity?.subscribe(tellOfNetwork) ?? {},
      desktop.subscribe({ 'box-host-phase-changed': boxHostPhase.ingest }),
    ),
  };
}
