import type { Clock } from '../../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { BoxMigrationFeed } from '../boxMigration.ts';
import { createLockKeeper } from './lockKeeper.ts';
import { isRebuild, type LockView, type RebuildKind, refusesRecovery } from './lockState.ts';
import { text } from './messages.ts';
import { createOperationWaiter, type OperationWaiter } from './operationWaiter.ts';
import { NO_ACTIONS, type RebuildActions, type RebuildOutcome, refusalOf } from './rebuildActions.ts';
import type { BoxSight, LockInput } from './rebuildLock.ts';
import { updateRefusalOf } from './updateRefusals.ts';

/** Updates, resets and recovers the user's box, one at a time, and follows each to its end. No action rejects. */
export interface ComputerRebuildStore {
  actionsSnapshots: CellView<RebuildActions>;
  lockSnapshots: CellView<LockView>;
  updateComputer(): Promise<RebuildOutcome>;
  resetComputer(): Promise<RebuildOutcome>;
  recoverComputer(): Promise<RebuildOutcome>;
  dismissFailure(): void;
  observe(sight: BoxSight, selection: { isCurrentGroup: boolean }): void;
  reset(): void;
  dispose(): void;
}

export interface ComputerRebuildDeps {
  desktop: Pick<DesktopClient, 'updateComputer' | 'forceRecreateComputer'>;
  migration: BoxMigrationFeed;
  shouldAcknowledgeTerminalOnUpdate(): boolean;
  afterUpdate(): void;
  clock: Clock;
}

export function createComputerRebuildStore(deps: ComputerRebuildDeps): ComputerRebuildStore {
  const { desktop, migration, clock } = deps;
  const actions = createCell(NO_ACTIONS, { name: 'rebuild-actions' });
  const lock = createLockKeeper({ clock, onDue: () => feed({ type: 'due' }) });
  /** Waits for the action in flight. An answer that finds another waiter here has come too late. */
  let inFlight: OperationWaiter | null = null;
  let boxId: string | null = null;
  let isDisposed = false;

  const change = (fields: Partial<RebuildActions>) => actions.update((before) => ({ ...before, ...fields }));
  const episodeOf = (kind: RebuildKind) => ({ episodeId: crypto.randomUUID(), kind });
  const endAction = () => {
    inFlight?.dispose();
    inFlight = null;
    change({ pendingKind: null });
    lock.fold({ type: 'pending', isPending: false });
  };

  /** True when the event says that an update was turned down, which is no failure of the box. */
  const noteUpdateRefusal = (input: LockInput): boolean => {
    if (input.type !== 'migration') return false;
    const { phase, detail } = input.event;
    const isUpdate = [actions.get().pendingKind, lock.state().kind].every(
      (kind) => kind !== 'reset' && kind !== 'recover',
    );
    const refusal = phase === 'failed' && isUpdate ? updateRefusalOf(detail) : null;
    if (refusal?.reason !== 'store-not-durable') change({ updateRefusal: refusal });
    return refusal !== null;
  };

  function feed(input: LockInput, { isRefusal = false } = {}): void {
    const wasRefused = noteUpdateRefusal(input) || isRefusal;
    const former = lock.state().kind;
    lock.fold(input);
    const { kind, lastResolution } = lock.state();
    if (kind === former) return;
    if (isRebuild(kind) && !isRebuild(former)) change({ failure: null });
    if (former === 'update') deps.afterUpdate();
    if (isRebuild(kind)) return;
    // Once this action has worked, what an earlier one has left is over too.
    if (actions.get().isBlocked || lastResolution === 'settled') change({ isBlocked: false, error: null });
    const hasFailed = kind === null && lastResolution === 'failed';
    if (hasFailed && isRebuild(former) && !wasRefused && !actions.get().failure)
      change({ failure: episodeOf(former) });
    // A failed migration reaches the action through its waiter.
    if (inFlight && !(hasFailed && input.type === 'migration')) endAction();
  }

  const replayMigration = () => {
    const event = migration.getRawEvent();
    if (event) feed({ type: 'migration', event, isReplay: true });
  };

  /** Reset and recovery are one request: it doesn't wait for the old box, and restores its last backup. */
  const ask = (kind: RebuildKind) =>
    kind === 'update'
      ? desktop.updateComputer({
          id: boxId ?? '',
          requestId: crypto.randomUUID(),
          acknowledgeTerminalUpgradeSchedule: deps.shouldAcknowledgeTerminalOnUpdate(),
        })
      : desktop.forceRecreateComputer();

  async function carryOut(kind: RebuildKind, waiter: OperationWaiter): Promise<RebuildOutcome> {
    const answer = await ask(kind);
    const isCurrent = inFlight === waiter;
    switch (answer.status) {
      case 'started': {
        const { operationId } = answer;
        if (isCurrent) {
          if (kind === 'reset') change({ resetOperationId: operationId });
          feed({ type: 'acknowledged', operationId });
          if (migration.getRawEvent()?.operationId === operationId) replayMigration();
        }
        waiter.accept(operationId);
        await waiter.wait;
        return { status: 'completed' };
      }
      case 'started-untrackable':
        if (isCurrent) {
          change({ isBlocked: true, error: text.untrackable });
          feed({ type: 'untrackable' });
        }
        return answer;
      case 'rejected': {
        const refusal = refusalOf(kind, 'reason' in answer ? answer.reason : 'unknown');
        if (!isCurrent) return refusal;
        change({ error: refusal.message });
        feed({ type: 'error' }, { isRefusal: true });
        // The reason may be a rebuild that runs already, and that one keeps the lock.
        replayMigration();
        return refusal;
      }
      case 'dev-fallback-finished':
        if (isCurrent) feed({ type: 'finished' });
        return { status: 'completed' };
    }
  }

  async function request(kind: RebuildKind): Promise<RebuildOutcome> {
    const { isBlocked, canUpdate, canReset } = actions.get();
    if (inFlight || isBlocked)
      return { status: 'not-started', reason: 'single-flight', message: text.singleFlight };
    const isAllowed = kind === 'update' ? canUpdate : canReset;
    if (isDisposed || !isAllowed || (kind === 'recover' && refusesRecovery(lock.state())))
      return refusalOf(kind, 'unknown');

    const waiter = (inFlight = createOperationWaiter(migration, `The ${kind} of the computer failed.`));
    change({ failure: null, pendingKind: kind, error: null, updateRefusal: null });
    if (kind !== 'update') change({ resetOperationId: null });
    feed({ type: 'pending', isPending: true });
    feed({ type: 'request', kind });
    if (kind !== 'update') replayMigration();
    try {
      return await carryOut(kind, waiter);
    } catch (error) {
      if (inFlight === waiter) {
        captureError(error, { area: 'computer-rebuild', level: 'warning' });
        change({ failure: actions.get().failure ?? episodeOf(kind), error: text.failed });
        if (isRebuild(lock.state().kind)) feed({ type: 'error' });
      }
      return { status: 'failed', message: text.failed };
    } finally {
      if (inFlight === waiter) endAction();
    }
  }

  const stopFollowing = migration.snapshots.subscribe(() => {
    const event = migration.getRawEvent();
    if (event) feed({ type: 'migration', event });
  });
  const reset = () => {
    endAction();
    boxId = null;
    lock.reset();
    actions.set(NO_ACTIONS);
  };

  return {
    actionsSnapshots: actions,
    lockSnapshots: lock.snapshots,
    updateComputer: () => request('update'),
    resetComputer: () => request('reset'),
    recoverComputer: () => request('recover'),
    dismissFailure: () => change({ failure: null, error: null }),
    observe(sight, { isCurrentGroup }) {
      boxId = sight.boxId;
      change({ canUpdate: boxId !== null, canReset: !isCurrentGroup, canRecover: !isCurrentGroup });
      feed({ type: 'box', sight });
    },
    reset,
    dispose() {
      isDisposed = true;
      stopFollowing();
      reset();
    },
  };
}
