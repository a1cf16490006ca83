import type { BoxPhase } from '../boxStatus.ts';

export type RebuildKind = 'update' | 'reset' | 'recover';
/** `reconnecting`: the rebuild is over, but the box stays away. */
export type LockKind = RebuildKind | 'reconnecting';
export type LifecycleStage = 'preparing' | 'tearingDown' | 'downloading' | 'starting' | 'finishing';

/** What has been seen since the lock was taken. */
export const NO_LOCK: Episode = {
  kind: null,
  operationId: null,
  updateSource: null,
  lockBoxId: null,
  hasRequestAcknowledgement: false,
  isUntrackable: false,
  expectsImageUpgrade: false,
  observedBoxId: null,
  hasLeftHealthy: false,
  teardownObserved: 'none',
  reconnectedSinceLeft: false,
  readySince: null,
  lastProgressAt: null,
  hasTerminalMigration: false,
};

interface Episode {
  kind: LockKind | null;
  operationId: string | null;
  updateSource: 'request' | 'migration' | null;
  lockBoxId: string | null;
  hasRequestAcknowledgement: boolean;
  isUntrackable: boolean;
  expectsImageUpgrade: boolean;
  observedBoxId: string | null;
  hasLeftHealthy: boolean;
  /** `connection`: the line was lost before the backend had taken the request, so the cause may be another. */
  teardownObserved: 'none' | 'connection' | 'box';
  reconnectedSinceLeft: boolean;
  readySince: number | null;
  /** Time of the last migration event. */
  lastProgressAt: number | null;
  hasTerminalMigration: boolean;
}

export interface RebuildLockState extends Episode {
  isPending: boolean;
  imageUpdateAvailable: boolean;
  boxPhase: BoxPhase;
  pullPercent: number | null;
  lastHealthyBoxId: string | null;
  isConnected: boolean;
  isParked: boolean;
  connectedSince: number | null;
  /** The last operation that has ended. Its late events must not take the lock again. */
  settledOperationId: string | null;
  lastResolution: 'settled' | 'failed' | null;
  lastResolutionKind: LockKind | null;
}

export const initialRebuildLockState = (
  boxPhase: BoxPhase,
  imageUpdateAvailable: boolean,
): RebuildLockState => ({
  ...NO_LOCK,
  isPending: false,
  imageUpdateAvailable,
  boxPhase,
  pullPercent: null,
  lastHealthyBoxId: null,
  isConnected: true,
  isParked: false,
  connectedSince: null,
  settledOperationId: null,
  lastResolution: null,
  lastResolutionKind: null,
});

export const isBoxUp = (phase: BoxPhase): boolean => phase === 'running' || phase === 'local';

export const isRebuild = (kind: LockKind | null): kind is RebuildKind =>
  kind !== null && kind !== 'reconnecting';

export interface LockView {
  isParked: boolean;
  isLocked: boolean;
  kind: LockKind | null;
  operationId: string | null;
  /** The backend is still at work on it. */
  isRecreateTailInFlight: boolean;
  boxId: string | null;
  stage: LifecycleStage | null;
  pullPercent: number | null;
  lastResolution: RebuildLockState['lastResolution'];
  lastResolutionKind: LockKind | null;
}

export const lockViewOf = (state: RebuildLockState): LockView => ({
  isParked: state.isParked,
  isLocked: state.kind !== null,
  kind: state.kind,
  operationId: state.operationId,
  isRecreateTailInFlight: isTailInFlight(state),
  boxId: state.lockBoxId,
  stage: state.kind && stageOf(state),
  pullPercent: state.kind && state.pullPercent,
  lastResolution: state.lastResolution,
  lastResolutionKind: state.lastResolutionKind,
});

const isTailInFlight = (state: RebuildLockState) =>
  state.lastProgressAt !== null && !state.hasTerminalMigration;

export const refusesRecovery = (state: RebuildLockState): boolean =>
  state.kind === 'reset' || state.kind === 'recover' || isTailInFlight(state);

function stageOf(state: RebuildLockState): LifecycleStage {
  if (state.hasTerminalMigration) return 'finishing';
  if (state.boxPhase === 'pulling') return 'downloading';
  if (state.reconnectedSinceLeft) return isTailInFlight(state) ? 'starting' : 'finishing';
  if (state.boxPhase === 'starting') return 'starting';
  return state.teardownObserved === 'none' ? 'preparing' : 'tearingDown';
}
