import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { isSessionId, type SessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { transcriptReplicaKeyPrefix } from '../../../contracts/coordinator/gatewayWire.ts';

/** A chat with a Bot, by the key that the pages have for it. The key of the Bot's default session is empty. */
export interface ThreadId {
  agentId: string;
  sessionId: string;
}

export interface ConversationId {
  agentId: string;
  sessionId: SessionId;
}

export function threadOfKey(key: string): ConversationId | null {
  if (!key.startsWith(transcriptReplicaKeyPrefix)) return null;
  const path = key.slice(transcriptReplicaKeyPrefix.length);
  // Ids of Bots have no slash; those of sessions may.
  const slash = path.indexOf('/');
  const agentId = parseAgentId(slash < 0 ? path : path.slice(0, slash));
  const sessionId = slash < 0 ? '' : path.slice(slash + 1);
  return agentId === null || !isSessionId(sessionId) ? null : { agentId, sessionId };
}
