import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { CoordinatorSource } from '../transport/source.ts';

export interface ConnectionSnapshot {
  /** The app's own process that talks to the box answers. */
  isTransportUp: boolean;
  /** What happens in the box arrives here. */
  isStreamLive: boolean;
  phase: BoxHostPhase;
}

export interface ConnectionStore {
  snapshots: CellView<ConnectionSnapshot>;
  ingestStream(stream: { isLive: boolean }): void;
  restore(): Promise<void>;
  dispose(): void;
}

/** How the way to the user's box stands. */
export function createConnectionStore({
  source,
  desktop,
}: {
  source: Pick<CoordinatorSource, 'subscribeTransportState'>;
  desktop: Pick<DesktopClient, 'subscribe' | 'getBoxHostPhase'>;
}): ConnectionStore {
  const snapshots = createCell<ConnectionSnapshot>(
    { isTransportUp: false, isStreamLive: false, phase: 'settled' },
    { name: 'connection' },
  );
  const change = (fields: Partial<ConnectionSnapshot>) =>
    snapshots.update((before) => ({ ...before, ...fields }));
  const transport = source.subscribeTransportState((state) => {
    const isTransportUp = state === 'connected';
    // A new port tells anew whether the stream is live.
    change(isTransportUp ? { isTransportUp } : { isTransportUp, isStreamLive: false });
  });
  const stopListening = desktop.subscribe({ 'box-host-phase-changed': change });
  return {
    snapshots,
    ingestStream: ({ isLive }) => change({ isStreamLive: isLive }),
    async restore() {
      // Until the host can tell, the box counts as awake.
      desktop.getBoxHostPhase().then(
        (phase) => change({ phase }),
        () => {},
      );
    },
    dispose() {
      stopListening();
      transport.dispose();
    },
  };
}
