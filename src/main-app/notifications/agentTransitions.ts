import type { AgentStatusSummary, OpenQuestion } from './agentSummary.ts';

/** Something that may be worth a notification. */
export type AgentTransition = { agent: AgentStatusSummary; taskId: string | null } & (
  | { kind: 'agent-needs-input'; question: OpenQuestion }
  | { kind: 'agent-done' }
);

export function transitionBetween(
  before: AgentStatusSummary,
  agent: AgentStatusSummary,
): AgentTransition | null {
  const { awaiting: question, lastMessageId } = agent;
  if (question && (question.reason !== before.awaiting?.reason || question.since !== before.awaiting.since))
    return { kind: 'agent-needs-input', agent, question, taskId: agent.awaitingTaskId };
  const hasStopped = before.isRunning && !agent.isRunning && !question;
  const hasWritten = lastMessageId !== null && lastMessageId !== before.lastMessageId;
  return hasStopped || hasWritten ? { kind: 'agent-done', agent, taskId: agent.lastMessageTaskId } : null;
}
