import { parseAgentId } from './agentId.ts';

declare const given: unique symbol;

/**
 * A conversation with a Bot, as the service knows it. Whatever leaves the pages uses this id. The pages themselves use
 * keys, in which a thread looks like a session too; to the service, it is a task of its conversation.
 */
export type SessionId = string & { readonly [given]: true };

export const isSessionId = (value: unknown): value is SessionId =>
  typeof value === 'string' && taskOfSession(value) === null;

/** A Bot's default session is spelled as no id, or as an empty one. */
export const normalizeSessionId = (sessionId: string | null | undefined): string => sessionId ?? '';

/** The pages' key of a thread. */
export const taskSessionId = (task: { taskId: string; parentSessionId: string }): string =>
  task.parentSessionId ? `${task.parentSessionId}/task:${task.taskId}` : `task:${task.taskId}`;

const roomPrefix = 'room:';

/** The group room that a Bot takes part in with this session; null for every other session. */
export const roomOfSession = (sessionId: string): string | null =>
  sessionId.startsWith(roomPrefix) ? parseAgentId(sessionId.slice(roomPrefix.length)) : null;

/** The conversation that this key leads to. */
export const parentOfSession = (key: string): SessionId =>
  (taskOfSession(key) === null ? key : key.replace(/\/?task:[^/]+$/, '')) as SessionId;

/** The task whose thread this key names; null for a conversation. */
export const taskOfSession = (sessionId: string): string | null =>
  /(?:^|\/)task:([^/]+)$/.exec(sessionId)?.[1] ?? null;
