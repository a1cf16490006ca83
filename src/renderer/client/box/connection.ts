import type { PageEvents } from '../../../contracts/coordinator/pageEvents.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { TransportState } from '../transport/source.ts';
import { createHostCapabilitiesSlice } from './hostCapabilities.ts';

export interface ConnectionSnapshot {
  /** Whether this computer is online, as far as the system knows. */
  isOnline: boolean;
  /** Whether the app's own process that talks to box and backend answers. */
  transport: TransportState;
  /** Whether events from the box arrive. */
  isStreamLive: boolean;
  /** Whether events don't arrive because the box sleeps. */
  isBoxAsleep: boolean;
  /** Whether events don't arrive because nobody says where the box is. */
  isWayUnknown: boolean;
  /** Whether events from the Bots on the server arrive. */
  isServerFeedLive: boolean;
  /** Rises each time the box's stream opens. The box may have been updated in between. */
  reconnectGeneration: number;
  /** What the box can do. Until it has said so, what it could do in its last run; null if it never has. */
  hostCapabilities: readonly string[] | null;
  /** The keys of the replicas that are being read anew. */
  resyncing: readonly string[];
}

/** The state of the connections to the user's box and to the backend. */
export interface ConnectionStore {
  snapshots: CellView<ConnectionSnapshot>;
  noteConnectivity(isOnline: boolean): void;
  noteTransportUp(): void;
  noteTransportDown(): void;
  ingestStream(stream: PageEvents['gateway-stream']): void;
  ingestServerFeed(feed: PageEvents['server-feed']): void;
  /** Dropped when it was asked for in an earlier generation. */
  noteHostCapabilities(capabilities: readonly string[], reconnectGeneration: number): void;
  clearHostCapabilities(): void;
  beginReplicaResync(key: string): void;
  endReplicaResync(key: string): void;
  restore(accountSlot: string | null): Promise<void>;
  dispose(): void;
}

/** A new port tells anew which lines are live. */
const DOWN = {
  transport: 'down',
  isStreamLive: false,
  isBoxAsleep: false,
  isWayUnknown: false,
  isServerFeedLive: false,
} as const;

export function createConnectionStore(registry: SliceRegistry): ConnectionStore {
  const snapshots = createCell<ConnectionSnapshot>(
    { ...DOWN, isOnline: true, reconnectGeneration: 0, hostCapabilities: null, resyncing: [] },
    { name: 'connection' },
  );
  const saved = createHostCapabilitiesSlice(registry);
  const restores = createStaleGuard();
  const change = (fields: Partial<ConnectionSnapshot>) =>
    snapshots.update((before) => ({ ...before, ...fields }));
  const otherResyncs = (key: string) => snapshots.get().resyncing.filter((other) => other !== key);

  return {
    snapshots,
    noteConnectivity: (isOnline) => change({ isOnline }),
    noteTransportUp: () => change({ transport: 'connected' }),
    noteTransportDown: () => change(DOWN),
    ingestStream({ isLive, isAsleep = false, isWayUnknown = false }) {
      const { isStreamLive: wasLive, reconnectGeneration } = snapshots.get();
      change({
        isStreamLive: isLive,
        isBoxAsleep: isAsleep,
        isWayUnknown,
        reconnectGeneration: reconnectGeneration + Number(isLive && !wasLive),
      });
    },
    ingestServerFeed: ({ isLive }) => change({ isServerFeedLive: isLive }),
    noteHostCapabilities(hostCapabilities, reconnectGeneration) {
      if (reconnectGeneration !== snapshots.get().reconnectGeneration) return;
      restores.invalidate();
      change({ hostCapabilities });
      saved.write(hostCapabilities);
    },
    clearHostCapabilities() {
      restores.invalidate();
      saved.reset();
      change({ hostCapabilities: null });
    },
    beginReplicaResync: (key) => change({ resyncing: [...otherResyncs(key), key] }),
    endReplicaResync: (key) => change({ resyncing: otherResyncs(key) }),
    async restore(accountSlot) {
      const isStale = restores.watch();
      const hostCapabilities = await saved.restore(accountSlot);
      if (!isStale()) change({ hostCapabilities });
    },
    dispose: saved.dispose,
  };
}
