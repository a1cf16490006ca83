import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { TailPage } from '../../../contracts/coordinator/tailPage.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { entryKeyOf } from '../entries/entryKey.ts';
import { areSameObjects, foldDelta, type TranscriptDelta } from './foldDelta.ts';
import { edgeOfPage, historyOf } from './history.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { announceRead } from './installRead.ts';
import { keepingKnownObjects } from './installWindow.ts';
import type { Doubt } from './olderPages.ts';
import { entriesFrom, stampOf } from './placeEvent.ts';
import { settle } from './tailReads.ts';
import { isFollowed, tailRequestOf, type TranscriptThread } from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

/**
 * A read of the newest entries says nothing about the pages before them, which may have changed while events were
 * lost. They stay where the reader has them, and are read again in the background, from the newest down.
 */
export function confirmOlder(thread: TranscriptThread): void {
  const { newest, older } = thread;
  const { doubt } = older;
  if (!doubt || older.isConfirming || newest.isResyncing || newest.reads.isReading || !isFollowed(thread))
    return;
  reportOutcome('transcript', confirmPage(thread, doubt));
}

async function confirmPage(thread: TranscriptThread, doubt: Doubt): Promise<void> {
  const { id, shared, newest, older } = thread;
  const { signal } = thread.lifetime;
  const { beforeSeq } = doubt;
  const { resyncRequests, epoch } = newest.replica.view();
  const readSequence = ++shared.readSequence;
  const heardMeanwhile = older.beginConfirming();
  try {
    const page = await shared.source.getAgentTranscriptTail(
      { ...tailRequestOf(id, PAGE_ENTRIES), beforeSeq },
      { demand: 'background', signal },
    );
    // Otherwise events were lost again, and a new read follows.
    const isCurrent = older.doubt === doubt && newest.replica.view().resyncRequests === resyncRequests;
    if (signal.aborted || !isCurrent) return;
    if (epoch !== null && (stampOf(page.ordered)?.epoch ?? epoch) !== epoch) {
      // The source has begun anew, and this page may be of another conversation.
      newest.replica.reconnect();
      return;
    }
    const { entries, isChanged } = putInPlace(thread, { page, beforeSeq, heardMeanwhile });
    announceRead(thread, { kind: 'older-page', readSequence, entries, isChanged });
  } catch (error) {
    if (signal.aborted) return;
    const failure = error instanceof ClientError ? error.failure : null;
    // Another try would end in the same way.
    if (!failure || failure.code === failureCodes.unavailable) older.doubtBefore(null);
    else older.noteUnconfirmed(failure);
    if (!failure) throw error;
  } finally {
    older.endConfirming();
    if (!signal.aborted) settle(thread);
  }
}

interface PageAgain {
  page: TailPage;
  beforeSeq: number;
  heardMeanwhile: readonly TranscriptDelta[];
}

function putInPlace(thread: TranscriptThread, { page, beforeSeq, heardMeanwhile }: PageAgain) {
  const { id, shared, newest, older } = thread;
  const { history } = older;
  const { cursor } = edgeOfPage(page);
  const oldestHeld = history.cursor.kind === 'more' ? history.cursor.beforeSeq : -Infinity;
  const fromSeq = Math.max(oldestHeld, cursor.kind === 'more' ? cursor.beforeSeq : -Infinity);

  const end = history.entries.findLastIndex(({ seq = Infinity }) => seq < beforeSeq) + 1;
  const first = history.entries.findIndex(({ seq = -Infinity }) => seq >= fromSeq);
  const start = first === -1 ? end : Math.min(first, end);
  const held = history.entries.slice(start, end);
  const read = heardMeanwhile
    .reduce<readonly TranscriptEntry[]>(foldDelta, entriesFrom(page.entries))
    .filter(({ seq = fromSeq }) => seq >= fromSeq);
  let entries = keepingKnownObjects(read, held);
  const isChanged = !areSameObjects(entries, held);
  if (isChanged) {
    const [before, after] = [history.entries.slice(0, start), history.entries.slice(end)];
    const others = new Set([...before, ...after, ...newest.window.entries].map(entryKeyOf));
    entries = entries.filter((entry) => !others.has(entryKeyOf(entry)));
    older.replace(historyOf([...before, ...entries, ...after], history));
    const left = new Set(entries.map((entry) => entry.id));
    const entryIds = new Set(held.map((entry) => entry.id).filter((entryId) => !left.has(entryId)));
    if (entryIds.size > 0) shared.feed.tell((observer) => observer.onInvalidated?.({ ...id, entryIds }));
  }
  older.doubtBefore(start === 0 ? null : fromSeq);
  return { entries, isChanged };
}
