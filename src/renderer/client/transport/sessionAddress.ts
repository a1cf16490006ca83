import { parentOfSession, type SessionId, taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** Members by which calls name a conversation. */
const SESSION_MEMBERS = ['sessionId', 'orvoBotSessionId'] as const;
type SessionMember = (typeof SESSION_MEMBERS)[number];

/** What the pages give where the service wants a session: the key of a conversation or of a thread. */
export type ArgsByKey<Args> = Args extends object
  ? {
      [Name in keyof Args]: Name extends SessionMember
        ? Args[Name] extends SessionId | undefined
          ? string | Exclude<Args[Name], SessionId>
          : Args[Name]
        : Args[Name];
    }
  : Args;

/**
 * Puts the session in the place of a thread's key, and the task beside it. Every call of the pages goes through here;
 * methods that know no tasks leave theirs out.
 */
export function addressedToService(args: unknown): unknown {
  if (!isUnknownRecord(args)) return args;
  let addressed = args;
  for (const name of SESSION_MEMBERS) {
    const key = args[name];
    const taskId = typeof key === 'string' ? taskOfSession(key) : null;
    if (typeof key === 'string' && taskId !== null)
      addressed = { taskId, ...addressed, [name]: parentOfSession(key) };
  }
  return addressed;
}
