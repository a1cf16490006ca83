import type { DefaultPermissionService } from '../exec/permissionService.ts';

export type ReadGateOutcome =
  { kind: 'proceed' } | { kind: 'denied'; message: string } | { kind: 'rejected'; reason: string };

export interface PendingDecisionProvider {
  requestApproval(question: {
    type: 'Read';
    details: { path: string; reason: string };
    toolCallId: string;
  }): Promise<{ approved: true } | { approved: false; reason: string }>;
}

export interface ReadGateOptions {
  permissions: Pick<DefaultPermissionService, 'shouldBlockRead'>;
  pendingDecisionProvider?: PendingDecisionProvider;
  toolCallId: string;
}

export async function readApprovalGate(
  { kind, path }: { kind: 'file' | 'listing'; path: string },
  { permissions, pendingDecisionProvider, toolCallId }: ReadGateOptions,
): Promise<ReadGateOutcome> {
  const objection = await permissions.shouldBlockRead(path);
  if (!objection) return { kind: 'proceed' };
  if (objection.kind === 'user-rejected') return { kind: 'rejected', reason: objection.reason };
  if (objection.kind === 'permission-denied') return { kind: 'denied', message: objection.message };
  if (kind !== 'file' || !pendingDecisionProvider)
    return { kind: 'denied', message: 'Blocked by permissions configuration' };
  const details = { path, reason: objection.reason };
  const answer = await pendingDecisionProvider.requestApproval({ type: 'Read', details, toolCallId });
  return answer.approved ? { kind: 'proceed' } : { kind: 'rejected', reason: answer.reason };
}
