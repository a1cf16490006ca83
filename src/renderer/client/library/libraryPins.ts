import { type LibraryPin, libraryPinKey, PINNED_BOT_GONE } from '../../../contracts/host/libraryPin.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createPendingChanges } from '../../../foundation/resources/pendingChanges.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { UiState } from '../ui-state/uiState.ts';

type PinCalls = Pick<DesktopClient, 'listLibraryPins' | 'setLibraryPin' | 'mergeLibraryPins'>;
type KeptPins = Pick<
  UiState,
  'libraryPins' | 'unjoinedPinAgentIds' | 'setLibraryPins' | 'noteLibraryPinsJoined'
>;

interface Change {
  pin: LibraryPin;
  isPinned: boolean;
}

const isBotGone = (error: unknown) => error instanceof ClientError && error.failure.code === PINNED_BOT_GONE;

const withChange = (pins: readonly LibraryPin[], { pin, isPinned }: Change): readonly LibraryPin[] => {
  const others = pins.filter((other) => libraryPinKey(other) !== libraryPinKey(pin));
  return isPinned ? [...others, pin] : others;
};

export type LibraryPinsStore = ReturnType<typeof createLibraryPins>;

/**
 * What the user has pinned in the Bots' libraries. A change shows at once, and is taken back when it fails. The lists
 * themselves are kept with the account, and so are there at the next start.
 */
export function createLibraryPins({ desktop, uiState }: { desktop: PinCalls; uiState: KeptPins }) {
  const settled = createCell<ReadonlySet<string>>(new Set(), { name: 'library-pins.settled' });
  /** Reads and writes of one list take turns, so that no answer is older than the one before it. */
  const queue = createKeyedTaskQueue();
  const watchers = new Map<string, number>();
  const changes = createPendingChanges(withChange);
  let isConnected = false;

  const keptOf = (agentId: string) => uiState.libraryPins.get().get(agentId) ?? [];
  const show = (agentId: string) => uiState.setLibraryPins(agentId, changes.over(agentId, keptOf(agentId)));
  const take = (agentId: string, pins: readonly LibraryPin[]) => {
    changes.confirm(agentId, pins);
    settled.set(new Set(settled.get()).add(agentId));
  };

  const isUnjoined = (agentId: string) => uiState.unjoinedPinAgentIds.get().includes(agentId);

  /** Pins that this computer has kept by itself go to the backend once, and stay here until they are there. */
  async function join(agentId: string): Promise<readonly LibraryPin[]> {
    const kept = [...keptOf(agentId)];
    const merged = await desktop.mergeLibraryPins({ agentId, pins: kept });
    let pins = merged === 'absent' ? [] : merged;
    try {
      // The backend has no list for the Bot yet: the first pin begins one.
      if (merged === 'absent')
        for (const pin of kept) pins = await desktop.setLibraryPin({ agentId, pin, isPinned: true });
    } catch (error) {
      // Nobody needs to ask again about a Bot that was deleted.
      if (!isBotGone(error)) throw error;
    }
    uiState.noteLibraryPinsJoined(agentId);
    return pins;
  }

  function read(agentId: string): void {
    void queue.run(agentId, async () => {
      try {
        const pins = isUnjoined(agentId) ? await join(agentId) : await desktop.listLibraryPins({ agentId });
        take(agentId, pins);
        show(agentId);
      } catch (error) {
        if (!(error instanceof ClientError)) captureError(error, { area: 'library-pins' });
      }
    });
  }
  const refreshRead = () => {
    for (const agentId of new Set([...uiState.unjoinedPinAgentIds.get(), ...watchers.keys()])) read(agentId);
  };

  return {
    /** The Bots whose pins have been read. */
    settled: settled as CellView<ReadonlySet<string>>,
    retain(agentId: string): () => void {
      watchers.set(agentId, (watchers.get(agentId) ?? 0) + 1);
      if (isConnected && watchers.get(agentId) === 1) read(agentId);
      let isHeld = true;
      return () => {
        if (!isHeld) return;
        isHeld = false;
        const left = (watchers.get(agentId) ?? 1) - 1;
        if (left > 0) watchers.set(agentId, left);
        else watchers.delete(agentId);
      };
    },
    /** Fails when the change was taken back. */
    async setPinned(agentId: string, pin: LibraryPin, isPinned: boolean): Promise<void> {
      // A file or link that was sent again since is listed with its new time, by which the backend wouldn't know it.
      const stored = keptOf(agentId).find((known) => libraryPinKey(known) === libraryPinKey(pin)) ?? pin;
      const end = changes.begin(agentId, { pin, isPinned }, keptOf(agentId));
      show(agentId);
      await queue.run(agentId, async () => {
        try {
          if (isUnjoined(agentId)) await join(agentId);
          take(agentId, await desktop.setLibraryPin({ agentId, pin: stored, isPinned }));
        } catch (error) {
          // Perhaps only the answer was lost.
          read(agentId);
          throw error;
        } finally {
          end();
          show(agentId);
        }
      });
    },
    refreshRead,
    connect() {
      isConnected = true;
      refreshRead();
    },
    noteReconnect: refreshRead,
    reset() {
      isConnected = false;
      settled.set(new Set());
      changes.clear();
    },
  };
}
