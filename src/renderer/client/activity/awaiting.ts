import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import type { AgentRow } from '../roster/agentRow.ts';

/**
 * Whether the Bot waits for the user in this session. If its row names no session, it waits in its main conversation.
 */
export function isAwaitingIn(
  { awaitingUserResponse, awaitingSessionIds }: AgentRow,
  sessionId: string,
): boolean {
  if (awaitingUserResponse === null) return false;
  return awaitingSessionIds?.length
    ? awaitingSessionIds.includes(sessionId)
    : taskOfSession(sessionId) === null;
}
