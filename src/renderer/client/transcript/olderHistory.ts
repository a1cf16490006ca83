import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { TailPage } from '../../../contracts/coordinator/tailPage.ts';
import { entryKeyOf } from '../entries/entryKey.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { foldDelta, type TranscriptDelta } from './foldDelta.ts';
import { edgeOfPage } from './history.ts';
import { announceRead } from './installRead.ts';
import { entriesFrom, stampOf } from './placeEvent.ts';
import { publishThread } from './publishThread.ts';
import type { OlderPageTrigger } from './snapshot.ts';
import { settle } from './tailReads.ts';
import { heldEntriesOf, tailRequestOf, type TranscriptThread } from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

/** Loads an older page. A call while one is on its way waits for that one. */
export function loadOlder(thread: TranscriptThread, trigger: OlderPageTrigger): Promise<void> {
  const { older } = thread;
  const { cursor } = older.history;
  if (older.loading) return older.loading;
  if (cursor.kind !== 'more') return Promise.resolve();
  const { signal } = thread.lifetime;
  const missed: TranscriptDelta[] = [];
  const done = readOlderPage(thread, { beforeSeq: cursor.beforeSeq, trigger, missed }).finally(() => {
    if (signal.aborted) return;
    older.end();
    settle(thread);
  });
  older.begin({ done, missed });
  publishThread(thread);
  return done;
}

interface PageRead {
  beforeSeq: number;
  trigger: OlderPageTrigger;
  missed: readonly TranscriptDelta[];
}

async function readOlderPage(thread: TranscriptThread, { beforeSeq, trigger, missed }: PageRead) {
  const { id, shared, newest, older } = thread;
  const { signal } = thread.lifetime;
  const { resyncRequests, epoch } = newest.replica.view();
  const readSequence = ++shared.readSequence;
  const reply = await shared.source
    .getAgentTranscriptTail({ ...tailRequestOf(id, PAGE_ENTRIES), beforeSeq }, { signal })
    .catch((error: unknown) => {
      if (error instanceof ClientError) return error;
      throw error;
    });
  if (signal.aborted) return;
  const now = newest.replica.view();
  if (now.resyncRequests !== resyncRequests || now.epoch !== epoch) return older.noteDiscarded();
  const { cursor } = older.history;
  if (cursor.kind !== 'more' || cursor.beforeSeq !== beforeSeq) return;

  const report = (outcome: 'landed' | 'failed', rows: readonly TranscriptEntry[]) =>
    shared.reports.onOlderPageRead?.({
      ...id,
      trigger,
      outcome,
      rows: rows.length,
      oldestTimestampMs: rows.find(({ timestampMs }) => timestampMs !== undefined)?.timestampMs ?? null,
      isHistoryExhausted: older.history.cursor.kind === 'exhausted',
    });
  if (reply instanceof ClientError) {
    if (reply.failure.code === failureCodes.unavailable) return older.endPaging();
    older.noteFailure();
    return report('failed', []);
  }
  if (epoch !== null && (stampOf(reply.ordered)?.epoch ?? epoch) !== epoch) {
    // The source has begun anew, and this page may be of another conversation.
    older.noteDiscarded();
    return newest.replica.reconnect();
  }
  const entries = landPage(thread, reply, missed);
  announceRead(thread, { kind: 'older-page', readSequence, entries, isChanged: true });
  report('landed', entries);
}

/** Gives the entries that were new. */
function landPage(thread: TranscriptThread, page: TailPage, missed: readonly TranscriptDelta[]) {
  const keys = new Set(heldEntriesOf(thread).map(entryKeyOf));
  const entries = missed
    .reduce<readonly TranscriptEntry[]>(foldDelta, entriesFrom(page.entries))
    .filter((entry) => !keys.has(entryKeyOf(entry)) && keys.add(entryKeyOf(entry)));
  const idsInWindow = new Set(thread.newest.window.entries.map(({ id }) => id));
  thread.reportHiddenRows(
    'older-page',
    entries.filter(({ id }) => idsInWindow.has(id)),
  );
  thread.older.land(entries, edgeOfPage(page));
  return entries;
}
