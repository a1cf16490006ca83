import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { transcriptReplicaKeyPrefix } from '../../../contracts/coordinator/gatewayWire.ts';

/** A conversation with a Bot. The Bot's default session has an empty id. */
export interface ThreadId {
  agentId: string;
  sessionId: string;
}

export function threadOfKey(key: string): ThreadId | null {
  if (!key.startsWith(transcriptReplicaKeyPrefix)) return null;
  const path = key.slice(transcriptReplicaKeyPrefix.length);
  // Ids of Bots have no slash; those of sessions may.
  const slash = path.indexOf('/');
  const agentId = parseAgentId(slash < 0 ? path : path.slice(0, slash));
  return agentId === null ? null : { agentId, sessionId: slash < 0 ? '' : path.slice(slash + 1) };
}
