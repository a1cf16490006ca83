import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';

export const NEW_CHAT_SLOT_KEY = 'tamb:new-chat';
export const NEW_TASK_SLOT_KEY = 'tamb:new-task';
const CREATION_PREFIX = 'tamb:create:';

export interface ComposerPlace {
  agentId: string;
  replyToId?: string;
  isFork?: boolean;
  taskId?: string;
  authoredThreadRootId?: string;
}

/** A thread has a draft of its own. */
export function composerPlaceOf(agentId: string, sessionId: string): ComposerPlace {
  const taskId = taskOfSession(sessionId);
  return taskId === null ? { agentId } : { agentId, taskId };
}

/** A Bot's main composer has the Bot's id for its key. A plain reply is written there too. */
export function slotKeyOf({
  agentId,
  replyToId,
  isFork,
  taskId,
  authoredThreadRootId,
}: ComposerPlace): string {
  if (taskId) return `${agentId}/task/${taskId}`;
  if (authoredThreadRootId) return `${agentId}/thread/${authoredThreadRootId}`;
  return isFork && replyToId ? `${agentId}/fork/${replyToId}` : agentId;
}

/** For a Bot that is still being made. */
export const creationSlotKey = (clientNonce: string): string => CREATION_PREFIX + clientNonce;

/** Nothing would find such a draft after a restart, so it is never stored. */
export const isNeverStored = (slotKey: string): boolean => slotKey.startsWith(CREATION_PREFIX);

export const agentIdOfSlot = (slotKey: string): string | null =>
  slotKey === NEW_CHAT_SLOT_KEY || slotKey === NEW_TASK_SLOT_KEY || isNeverStored(slotKey)
    ? null
    : slotKey.split('/', 1)[0]!;
