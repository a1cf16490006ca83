import type { AgentStatusFrame } from '../../contracts/coordinator/agentStatus.ts';
import { unreachable } from '../../foundation/errors/unreachable.ts';
import { isReadAtLatestActivity } from './agentSummary.ts';
import type { AgentTransition } from './agentTransitions.ts';

/** What makes a notification pointless. */
export type CloseRule =
  | { kind: 'chat'; activityAt: number }
  | { kind: 'answer'; since: number; taskId: string | null }
  | { kind: 'thread'; taskId: string };

export function closeRuleOf(transition: AgentTransition, { client }: AgentStatusFrame): CloseRule {
  const { taskId } = transition;
  if (transition.kind === 'agent-needs-input') return { kind: 'answer', since: transition.since, taskId };
  return taskId === null
    ? { kind: 'chat', activityAt: client?.lastActivityAt ?? 0 }
    : { kind: 'thread', taskId };
}

/** No frame closes a thread's notification: only the Bot's tasks tell whether that was read. */
export function isClosedBy(rule: CloseRule, frame: AgentStatusFrame): boolean {
  const isReadSince = (time: number) =>
    isReadAtLatestActivity(frame) && (frame.client?.lastViewedAt ?? 0) >= time;
  switch (rule.kind) {
    case 'chat':
      return isReadSince(rule.activityAt);
    case 'answer':
      return (
        frame.live?.awaitingUserResponse?.since !== rule.since ||
        (rule.taskId === null && isReadSince(rule.since))
      );
    case 'thread':
      return false;
    default:
      return unreachable(rule);
  }
}
