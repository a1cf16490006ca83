import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { Entry } from '../world/transcript.ts';

export interface EntryPlace {
  agentId: string;
  entryId: string;
  sessionId?: string;
}

/** Refuses an entry that is gone, or of another kind. */
export function changeEntry(
  account: CloudAccount,
  { agentId, entryId, sessionId }: EntryPlace,
  kinds: readonly string[],
  fieldsOf: (entry: Entry) => Record<string, unknown>,
): void {
  const transcript = account.transcript(account.bots.require(agentId).id, sessionId);
  const entry = transcript.find(entryId);
  if (!entry || !kinds.includes(entry.kind))
    throw new Refused('not-found', 'This message is no longer there.', 'entry/not-found');
  transcript.update(entryId, fieldsOf(entry));
}
