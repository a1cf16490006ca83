import type { Clock } from '../../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import { initialRebuildLockState, type LockView, lockViewOf, type RebuildLockState } from './lockState.ts';
import { lockDueAt, type LockInput, nextRebuildLock } from './rebuildLock.ts';

const AT_REST = initialRebuildLockState('off', false);

/** Holds the lock's record, its view and its one timer. */
export interface LockKeeper {
  snapshots: CellView<LockView>;
  state(): RebuildLockState;
  fold(input: LockInput): void;
  reset(): void;
}

export function createLockKeeper({ clock, onDue }: { clock: Clock; onDue(): void }): LockKeeper {
  let state = AT_REST;
  const snapshots = createCell(lockViewOf(state), { name: 'rebuild-lock' });
  const timer = createTimerSlot();
  const take = (next: RebuildLockState) => {
    state = next;
    const dueAt = lockDueAt(state);
    if (dueAt === null) timer.clear();
    else
      timer.arm(
        createDelayPolicy({ name: 'rebuild-lock', delayMs: Math.max(0, dueAt - clock.now()), clock }).arm(
          onDue,
        ),
      );
    snapshots.set(lockViewOf(state));
  };
  return {
    snapshots,
    state: () => state,
    fold: (input) => take(nextRebuildLock(state, input, clock.now())),
    reset: () => take(AT_REST),
  };
}
