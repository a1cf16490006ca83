import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { DelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import type { LockKind, LockView } from './lockState.ts';
import type { RebuildActions } from './rebuildActions.ts';

export type Escalation = 'unreachable' | 'taking-longer';

export interface EscalationSnapshot {
  escalation: Escalation | null;
  recovery: 'available' | 'update-still-running' | null;
}

/** Says when a lock has been held for too long, and whether recovery is on offer. */
export interface RebuildEscalationWatch {
  snapshots: CellView<EscalationSnapshot>;
  /** Both hide the escalation for another full deadline. */
  keepWaiting(): void;
  retry(): void;
  reset(): void;
  dispose(): void;
}

type Report = Extract<ArgsOf<'reportRebuildLifecycle'>, { kind: 'escalation' }>;

const escalationOf = (kind: LockKind): Escalation =>
  kind === 'reconnecting' ? 'unreachable' : 'taking-longer';

function deriveRebuildRecovery(
  escalation: Escalation | null,
  lock: Pick<LockView, 'kind' | 'isRecreateTailInFlight'>,
  { pendingKind, isBlocked, canRecover, failure }: RebuildActions,
): EscalationSnapshot['recovery'] {
  const offer = pendingKind === null && !isBlocked && canRecover ? 'available' : null;
  if (escalation === null) return lock.kind === null && failure?.kind === 'update' ? offer : null;
  if (escalation === 'unreachable' || lock.kind !== 'update') return null;
  return lock.isRecreateTailInFlight ? 'update-still-running' : offer;
}

export function createRebuildEscalationWatch(deps: {
  lock: CellView<LockView>;
  actions: CellView<RebuildActions>;
  deadline: DelayPolicy;
  monotonicNow(): number;
  onEscalationTelemetry(report: Report): void;
}): RebuildEscalationWatch {
  const { lock, actions, monotonicNow } = deps;
  const snapshots = createCell<EscalationSnapshot>(
    { escalation: null, recovery: null },
    { name: 'rebuild-escalation' },
  );
  const timer = createTimerSlot();
  let held: { kind: LockKind; sinceMs: number; isEscalated: boolean } | null = null;

  const publish = () => {
    const escalation = held?.isEscalated ? escalationOf(held.kind) : null;
    snapshots.set({ escalation, recovery: deriveRebuildRecovery(escalation, lock.get(), actions.get()) });
  };
  const report = (action: Report['action']) => {
    if (!held) return;
    deps.onEscalationTelemetry({
      kind: 'escalation',
      action,
      escalation: escalationOf(held.kind),
      rebuildKind: held.kind,
      elapsedMs: Math.round(monotonicNow() - held.sinceMs),
    });
  };
  const escalate = () => {
    held &&= { ...held, isEscalated: true };
    publish();
    report('shown');
  };
  const startDeadline = () => {
    const { kind } = lock.get();
    held = kind && { kind, sinceMs: held?.sinceMs ?? monotonicNow(), isEscalated: false };
    if (held) timer.arm(deps.deadline.arm(escalate));
    else timer.clear();
    publish();
  };
  const restartFor = (action: Report['action']) => () => {
    report(action);
    startDeadline();
  };
  const stops = [
    lock.subscribe(() => (lock.get().kind === (held?.kind ?? null) ? publish() : startDeadline())),
    actions.subscribe(publish),
  ];
  startDeadline();

  return {
    snapshots,
    keepWaiting: restartFor('keep_waiting'),
    retry: restartFor('retry'),
    reset() {
      held = null;
      startDeadline();
    },
    dispose() {
      timer.dispose();
      for (const stop of stops) stop();
    },
  };
}
