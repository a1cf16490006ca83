import { parseAgentId } from './agentId.ts';

/** A Bot's default session is spelled as no id, or as an empty one. */
export const normalizeSessionId = (sessionId: string | null | undefined): string => sessionId ?? '';

/** A task of a Bot runs in a session of its own, beneath the one that it was begun in. */
export const taskSessionId = (task: { taskId: string; parentSessionId: string }): string =>
  task.parentSessionId ? `${task.parentSessionId}/task:${task.taskId}` : `task:${task.taskId}`;

const roomPrefix = 'room:';

/** The group room that a Bot takes part in with this session; null for every other session. */
export const roomOfSession = (sessionId: string): string | null =>
  sessionId.startsWith(roomPrefix) ? parseAgentId(sessionId.slice(roomPrefix.length)) : null;

/** The session that this task's session lies beneath; any other session is its own. */
export const parentOfSession = (sessionId: string): string =>
  taskOfSession(sessionId) === null ? sessionId : sessionId.replace(/\/?task:[^/]+$/, '');

/** The task that runs in this session; null for every other session. */
export const taskOfSession = (sessionId: string): string | null =>
  /(?:^|\/)task:([^/]+)$/.exec(sessionId)?.[1] ?? null;
