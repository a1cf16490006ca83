import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { parentOfSession, taskSessionId } from '../../../foundation/model/bots/sessionIds.ts';

type Entries = readonly TranscriptEntry[];

/** The thread that an entry names. An event may tell of one, but stands in the main chat. */
export const threadOfEntry = ({ kind, taskId }: TranscriptEntry): string | null =>
  kind === 'event' || !taskId ? null : taskId;

/** The key of a conversation's thread, or with null of its main chat. */
export function chatKeyOfThread(sessionId: string, taskId: string | null): string {
  const parentSessionId = parentOfSession(sessionId);
  return taskId === null ? parentSessionId : taskSessionId({ taskId, parentSessionId });
}

/** The key of the chat that shows this entry of a conversation, as far as the entry itself tells. */
export const chatKeyOf = (sessionId: string, entry: TranscriptEntry): string =>
  chatKeyOfThread(sessionId, threadOfEntry(entry));

/** A prompt and its attachments belong together, even where only one of them names the thread. */
const sendOf = (entry: TranscriptEntry) => ('batchId' in entry && entry.batchId) || entry.clientNonce;

export function threadsOfSends(entries: Entries): ReadonlyMap<string, string> {
  const threads = new Map<string, string>();
  for (const entry of entries) {
    const thread = threadOfEntry(entry);
    const send = thread === null ? undefined : sendOf(entry);
    if (thread !== null && send) threads.set(send, thread);
  }
  return threads;
}

const isToolCall = ({ kind }: TranscriptEntry) => kind === 'tool-call' || kind === 'mcp-app';

/** Whether the entry decides which thread the tool calls before it belong to. */
export const endsToolCalls = (entry: TranscriptEntry): boolean =>
  !isToolCall(entry) && entry.kind !== 'event';

export interface Surroundings {
  /** The thread of each send, in the whole conversation. */
  sends: readonly ReadonlyMap<string, string>[];
  /** The first entry after the list that ends its tool calls. */
  next: TranscriptEntry | undefined;
}

/** The thread of each entry of a list; null for the main chat. Tool calls go with the Bot's message that follows them. */
export function threadsOfEntries(entries: Entries, { sends, next }: Surroundings): (string | null)[] {
  const threadOf = (entry: TranscriptEntry) => {
    const named = threadOfEntry(entry);
    const send = named === null && sendOf(entry);
    return send ? (sends.find((threads) => threads.has(send))?.get(send) ?? null) : named;
  };
  const threads: (string | null)[] = entries.map(() => null);
  let ofToolCalls = next?.kind === 'send-message' ? threadOf(next) : null;
  for (let at = entries.length - 1; at >= 0; at--) {
    const entry = entries[at]!;
    if (isToolCall(entry)) threads[at] = threadOfEntry(entry) ?? ofToolCalls;
    else if (entry.kind !== 'event') {
      const thread = (threads[at] = threadOf(entry));
      ofToolCalls = entry.kind === 'send-message' ? thread : null;
    }
  }
  return threads;
}
