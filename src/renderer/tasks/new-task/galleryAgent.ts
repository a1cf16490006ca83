import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';

/** A Bot's row for the gallery. */
export function galleryAgent(name: string, { avatarShape = 'blob', avatarColor = 'blue' } = {}): AgentRow {
  const id = parseAgentId(`gallery-${name}`);
  if (id === null) throw new Error(`gallery agent id must parse: ${name}`);
  return {
    id,
    name,
    title: '',
    description: '',
    avatarDataUrl: null,
    avatarShape,
    avatarColor,
    createdAt: 1,
    updatedAt: 1,
    path: `/agents/${name}`,
    isActive: false,
    isRunning: true,
    isRunningTurn: true,
    isComposingMessage: false,
    lastEntry: null,
    lastMessageId: null,
    hasUnread: false,
    awaitingUserResponse: null,
    notificationsEnabled: true,
    notifyOnUpdatesEnabled: true,
    origin: 'user',
    isGroup: false,
    memberIds: [],
  };
}
