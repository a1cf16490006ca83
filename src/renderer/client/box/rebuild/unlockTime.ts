import { isBoxUp, type RebuildLockState } from './lockState.ts';

/** A connection that has just come back may still belong to the box that is about to go. */
const SETTLE_DELAY_MS = 1_000;
const READY_DELAY_MS = 3_000;

const hasUpdateLanded = (state: RebuildLockState) =>
  state.reconnectedSinceLeft && state.expectsImageUpgrade && !state.imageUpdateAvailable;

/** A box that is up counts as the new one once the migration says so, or when there is none to ask. */
export const isLockReady = (state: RebuildLockState): boolean =>
  state.hasTerminalMigration || hasUpdateLanded(state) || (state.isUntrackable && state.reconnectedSinceLeft);

/** When the lock may be let go, as things stand. */
export function rebuildUnlockAt(state: RebuildLockState): number | null {
  const { kind, isPending, connectedSince, readySince, hasTerminalMigration, reconnectedSinceLeft } = state;
  if (kind === null || !state.isConnected) return null;
  const settledAt = connectedSince === null ? null : connectedSince + SETTLE_DELAY_MS;
  if (kind === 'reconnecting') return isPending ? null : settledAt;
  if (!state.hasLeftHealthy) return null;

  const isTracked = kind === 'reset' || kind === 'recover';
  const waitsForMigration = isTracked && !hasTerminalMigration;
  const isBack = reconnectedSinceLeft && state.hasRequestAcknowledgement;
  const isUp = isBoxUp(state.boxPhase);
  const isCleanCycle = waitsForMigration && isBack && state.teardownObserved === 'box';
  const hasNoBox = state.lockBoxId === null && state.observedBoxId === null && !isUp;
  const isBoxGoneCycle = waitsForMigration && isBack && state.teardownObserved !== 'none' && hasNoBox;
  if (!isCleanCycle && !isBoxGoneCycle && (waitsForMigration || (isPending && !hasUpdateLanded(state))))
    return null;

  if (!isLockReady(state) || !isUp || readySince === null) {
    const followsMigration = isTracked || state.updateSource === 'migration';
    const isOver = followsMigration ? hasTerminalMigration || isBoxGoneCycle : isBack && !isPending;
    return isOver ? settledAt : null;
  }
  const isSettling = !isCleanCycle && (isTracked || reconnectedSinceLeft);
  return readySince + (isSettling ? SETTLE_DELAY_MS : READY_DELAY_MS);
}
