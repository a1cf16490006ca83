// The lock holds sends back while the box is built anew. A request takes it, or a migration that began elsewhere.
// Inputs only record what they saw. An error or a failed migration ends the lock as `failed`; the time that
// `rebuildUnlockAt` gives ends it as `settled`. A box that stays away after its rebuild turns it into `reconnecting`.
import { type BoxMigration, hasMigrationEnded } from '../../../../contracts/host/boxState.ts';
import type { BoxPhase } from '../boxStatus.ts';
import { isBoxUp, isRebuild, NO_LOCK, type RebuildKind, type RebuildLockState } from './lockState.ts';
import { isLockReady, rebuildUnlockAt } from './unlockTime.ts';

export interface BoxSight {
  boxId: string | null;
  boxPhase: BoxPhase;
  pullPercent: number | null;
  imageUpdateAvailable: boolean;
  isConnected: boolean;
  isParked: boolean;
}

export type LockInput =
  | { type: 'pending'; isPending: boolean }
  | { type: 'request'; kind: RebuildKind }
  | { type: 'acknowledged'; operationId: string }
  | { type: 'migration'; event: BoxMigration; isReplay?: true }
  | { type: 'box'; sight: BoxSight }
  /** `finished`: done in place, without a migration. `due`: the time of `lockDueAt` has come. */
  | { type: 'untrackable' | 'finished' | 'error' | 'due' };

const RETURN_GRACE_MS = 20_000;

/** When the lock changes by itself, unless something else happens first. */
export function lockDueAt(state: RebuildLockState): number | null {
  const isWaitingForReturn = isRebuild(state.kind) && state.hasTerminalMigration && !state.isConnected;
  return isWaitingForReturn ? (state.lastProgressAt ?? 0) + RETURN_GRACE_MS : rebuildUnlockAt(state);
}

export function nextRebuildLock(before: RebuildLockState, input: LockInput, at: number): RebuildLockState {
  const state = recorded(before, input, at);
  if (state.kind === null) return state;
  // A box that was left to sleep won't connect, and only a send would wake it.
  if (state.isParked && state.hasTerminalMigration) return ended(state, 'settled');
  const isReady = state.isConnected && isBoxUp(state.boxPhase) && isLockReady(state);
  return { ...state, readySince: isReady ? (state.readySince ?? at) : null };
}

function recorded(state: RebuildLockState, input: LockInput, at: number): RebuildLockState {
  if (input.type === 'pending') return { ...state, isPending: input.isPending };
  if (input.type === 'request') return taken(state, input.kind, 'request');
  if (input.type === 'migration') return afterMigration(state, input, at);
  if (input.type === 'box') return afterSight(state, input.sight, at);
  if (state.kind === null) return state;
  switch (input.type) {
    case 'acknowledged':
      return { ...state, operationId: input.operationId, hasRequestAcknowledgement: true };
    case 'untrackable':
      return { ...state, isUntrackable: true, hasRequestAcknowledgement: true };
    case 'finished':
      return { ...state, hasLeftHealthy: true, hasTerminalMigration: true, lastProgressAt: at };
    case 'error':
      return ended(state, 'failed');
    case 'due':
      return state.isConnected ? ended(state, 'settled') : { ...state, kind: 'reconnecting' };
  }
}

const taken = (
  state: RebuildLockState,
  kind: RebuildKind,
  source: 'request' | 'migration',
): RebuildLockState => ({
  ...state,
  ...NO_LOCK,
  kind,
  updateSource: kind === 'update' ? source : null,
  lockBoxId: state.lastHealthyBoxId,
  expectsImageUpgrade: kind === 'update' && state.imageUpdateAvailable,
  hasLeftHealthy: !state.isConnected,
  teardownObserved: state.isConnected ? 'none' : 'connection',
  lastResolution: null,
  lastResolutionKind: null,
});

const ended = (state: RebuildLockState, resolution: 'settled' | 'failed'): RebuildLockState => ({
  ...state,
  ...NO_LOCK,
  settledOperationId: resolution === 'settled' ? state.operationId : null,
  lastResolution: resolution,
  lastResolutionKind: state.kind,
});

function afterMigration(
  before: RebuildLockState,
  { event: { phase, operationId }, isReplay }: Extract<LockInput, { type: 'migration' }>,
  at: number,
): RebuildLockState {
  let state = before;
  const hasEnded = hasMigrationEnded(phase);
  const isForeign = state.operationId !== null && state.operationId !== operationId;
  if (!isRebuild(state.kind) || (isForeign && !state.isPending)) {
    if (hasEnded || operationId === state.settledOperationId) return state;
    const lock = taken(state, phase === 'wiping' ? 'reset' : 'update', 'migration');
    state = { ...lock, operationId, hasRequestAcknowledgement: true };
  } else if (isForeign) return state;
  // Until the request is answered, this may be the end of an earlier operation.
  else if (hasEnded && state.operationId === null && (isReplay || !state.isUntrackable)) return state;

  if (phase === 'failed') return ended(state, 'failed');
  return { ...state, hasLeftHealthy: true, hasTerminalMigration: hasEnded, lastProgressAt: at };
}

function afterSight(before: RebuildLockState, { boxId, ...sight }: BoxSight, at: number): RebuildLockState {
  const isHealthy = sight.isConnected && isBoxUp(sight.boxPhase);
  const state: RebuildLockState = {
    ...before,
    ...sight,
    connectedSince: sight.isConnected ? (before.connectedSince ?? at) : null,
    lastHealthyBoxId: isHealthy ? boxId : before.lastHealthyBoxId,
  };
  if (state.kind === null) return state;
  if (!isHealthy) {
    const teardownObserved = state.hasRequestAcknowledgement ? 'box' : 'connection';
    return { ...state, hasLeftHealthy: true, teardownObserved, reconnectedSinceLeft: false };
  }
  return { ...state, observedBoxId: boxId, reconnectedSinceLeft: state.teardownObserved !== 'none' };
}
