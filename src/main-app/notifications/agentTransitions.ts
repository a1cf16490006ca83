import type { AgentStatusSummary } from './agentSummary.ts';

/** Something that may be worth a notification. */
export type AgentTransition = { agent: AgentStatusSummary; taskId: string | null } & (
  | { kind: 'agent-needs-input'; reason: string; reasonCopy: unknown; since: number }
  | { kind: 'agent-done' }
);

export function transitionBetween(
  before: AgentStatusSummary,
  agent: AgentStatusSummary,
): AgentTransition | null {
  const {
    awaitingReason: reason,
    awaitingReasonCopy: reasonCopy,
    awaitingSince: since,
    lastMessageId,
  } = agent;
  const isAsking = reason !== null && since !== null;
  if (isAsking && (reason !== before.awaitingReason || since !== before.awaitingSince))
    return { kind: 'agent-needs-input', agent, reason, reasonCopy, since, taskId: agent.awaitingTaskId };
  const hasStopped = before.isRunning && !agent.isRunning && !isAsking;
  const hasWritten = lastMessageId !== null && lastMessageId !== before.lastMessageId;
  return hasStopped || hasWritten ? { kind: 'agent-done', agent, taskId: agent.lastMessageTaskId } : null;
}
