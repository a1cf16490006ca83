import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Anchor } from './stamps.ts';
import type { ThreadId } from './transcriptKey.ts';

type Entries = readonly TranscriptEntry[];

export type BaselineSource =
  { kind: 'stream'; stamp: Anchor | null } | { kind: 'read'; readSequence: number };

export interface FetchedRead {
  kind: 'tail' | 'older-page' | 'entry';
  /** Taken when the read began. Compared with the store's `readSequence()`, it tells what the read can know of. */
  readSequence: number;
  entries: Entries;
  /** Whether the thread now holds what was read. */
  isChanged: boolean;
}

/**
 * Hears what happens in all conversations, each thing once and in the order in which the store applied it. A single
 * entry comes with the key of the chat that shows it, several with that of their conversation.
 */
export interface EntriesFeedObserver {
  onBaseline?(baseline: ThreadId & { entries: Entries; source: BaselineSource }): void;
  /** The baseline is the whole conversation. */
  onCompleteBaseline?(baseline: ThreadId & { presentIds: ReadonlySet<string> }): void;
  /** Called for each new entry. One without an arrival is replayed, and no news. */
  onAppended?(appended: ThreadId & { entry: TranscriptEntry; arrival?: 'live' }): void;
  onUpdated?(updated: ThreadId & { before: TranscriptEntry | undefined; after: TranscriptEntry }): void;
  /** `entryIds`: its entries that have just gone from the window. */
  onCleared?(agentId: string, sessionId: string, entryIds: ReadonlySet<string>): void;
  onInvalidated?(invalidated: ThreadId & { entryIds: ReadonlySet<string> }): void;
  onFetched?(read: ThreadId & FetchedRead & { current: Entries }): void;
  onPublished?(agentId: string): void;
}

/** For the view of one conversation: which rows come and go. */
export interface EntryListener {
  /** New to the window, and not the echo of a send whose row is there already. */
  onAppended(entry: TranscriptEntry): void;
  onRemoved(id: string, seq: number | undefined): void;
  /** Called when all entries were replaced. */
  onBaseline(): void;
}

export interface Audience<Member> {
  readonly count: number;
  add(member: Member): Stop;
  tell(say: (member: Member) => void): void;
}

/** A member that throws keeps no other from hearing. */
export function createAudience<Member>(): Audience<Member> {
  const listeners = createListeners<[say: (member: Member) => void]>();
  return {
    get count() {
      return listeners.count;
    },
    add: (member) => listeners.add((say) => say(member)),
    tell: listeners.tell,
  };
}
