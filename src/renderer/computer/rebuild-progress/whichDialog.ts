import type { LockKind } from '../../client/box/rebuild/lockState.ts';
import type { RebuildActions } from '../../client/box/rebuild/rebuildActions.ts';
import type { Escalation } from '../../client/box/rebuild/rebuildEscalation.ts';

export type LifecycleDialogKind =
  'recover-confirm' | 'couldnt-reach' | 'taking-longer' | 'reset-failed' | 'recover-failed';

/** A slow or failed update raises no dialog: its banner says so. */
export function lifecycleDialogOf(facts: {
  isLocked: boolean;
  escalation: Escalation | null;
  kind: LockKind | null;
  isRecoverConfirmRequested: boolean;
  failure: RebuildActions['failure'];
}): LifecycleDialogKind | null {
  const { escalation, kind, failure } = facts;
  if (!facts.isLocked) return failure && failure.kind !== 'update' ? `${failure.kind}-failed` : null;
  if (escalation === 'unreachable' && kind === 'reconnecting')
    return facts.isRecoverConfirmRequested ? 'recover-confirm' : 'couldnt-reach';
  return escalation === 'taking-longer' && (kind === 'reset' || kind === 'recover') ? 'taking-longer' : null;
}
