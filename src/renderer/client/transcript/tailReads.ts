import type { CallOptions } from '../../../foundation/edge/portSession.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { TailPage, TailRead } from '../../../contracts/coordinator/tailPage.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { isRefusedFailure } from '../reads/failureKinds.ts';
import { dispatchOf, installRead } from './installRead.ts';
import { publishThread } from './publishThread.ts';
import { seedThread } from './seed.ts';
import { isFollowed, tailRequestOf, type TranscriptThread } from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

export type ReadTail = (read: TailRead) => Promise<TailPage>;

const REREAD_PATIENCE_MS = 10_000;

/** Ends every change of a thread: begins the read that it needs now, and publishes. */
export function settle(thread: TranscriptThread): void {
  const { reads, replica, isResyncing } = thread.newest;
  if (!isResyncing) thread.resyncSpans.end('covered', replica.view().epoch);
  const isOwed = reads.isOwed || (isResyncing && !reads.failure);
  if (isOwed && isFollowed(thread) && !reads.isReading && !reads.needsPause) startTailRead(thread);
  if (!thread.older.doubt?.failure) thread.confirmOlder();
  publishThread(thread);
  thread.backoff.evaluate();
}

/** Whether the backoff is to read again. A refusal lasts until the connection changes. */
export function needsAnotherRead(thread: TranscriptThread): boolean {
  if (!isFollowed(thread)) return false;
  const { needsPause } = thread.newest.reads;
  const failure = thread.newest.reads.failure ?? thread.older.doubt?.failure;
  return failure ? !isRefusedFailure(failure) : needsPause;
}

export function readAgain(thread: TranscriptThread): void {
  const { failure, needsPause } = thread.newest.reads;
  if (failure || needsPause) startTailRead(thread);
  else thread.confirmOlder();
}

/** Nobody waits for these reads, so they wake no box unless told to. */
export function startTailRead(
  thread: TranscriptThread,
  {
    demand = 'background',
    isFromReread = false,
  }: Pick<CallOptions, 'demand'> & { isFromReread?: boolean } = {},
): void {
  const { source, clock } = thread.shared;
  const { reads } = thread.newest;
  const signal = reads.begin({ startedAtMs: clock.monotonicNow(), isFromReread });
  const reading = runRead(thread, (read) => source.getAgentTranscriptTail(read, { demand, signal }), {
    signal,
    onEnded: reads.end,
  });
  reportOutcome('transcript', reading);
  thread.backoff.evaluate();
}

export function refreshThread(thread: TranscriptThread): void {
  const { reads } = thread.newest;
  if (reads.isReading) reads.owe();
  else startTailRead(thread);
}

export function rereadThread(thread: TranscriptThread): void {
  const { own, isReading } = thread.newest.reads;
  const isStuck =
    own?.isFromReread && thread.shared.clock.monotonicNow() - own.startedAtMs > REREAD_PATIENCE_MS;
  if (isStuck || !isReading) startTailRead(thread, { isFromReread: true });
}

/** The person asked, so the box is woken for it. */
export function retryThread(thread: TranscriptThread): void {
  thread.newest.reads.forgetFailure();
  startTailRead(thread, { demand: 'person' });
  settle(thread);
}

/** Fails only while the thread has never been installed. */
export async function openThread(thread: TranscriptThread, read: ReadTail): Promise<void> {
  const { signal } = thread.lifetime;
  const { reads } = thread.newest;
  reads.beginBrought();
  const reading = runRead(thread, read, { signal, onEnded: reads.endBrought });
  settle(thread);
  const error = await reading;
  if (error && !signal.aborted && !thread.newest.window.isInstalled) throw error;
}

/** Gives the failure that it has put on record, if any. Once `signal` aborts, the thread is left alone. */
async function runRead(
  thread: TranscriptThread,
  read: ReadTail,
  { signal, onEnded }: { signal: AbortSignal; onEnded(): void },
): Promise<ClientError | null> {
  const { newest } = thread;
  const { reads, installGeneration } = newest;
  const dispatch = dispatchOf(thread);
  const { unreadBoundaryAt, readSequence } = dispatch;
  if (newest.isResyncing && newest.window.isInstalled)
    thread.resyncSpans.noteCoveringRead(newest.replica.view().epoch);
  const seeding = seedThread(thread);
  try {
    const page = await read({
      ...tailRequestOf(thread.id, PAGE_ENTRIES),
      ...(unreadBoundaryAt !== null && { unreadBoundaryAt }),
    });
    if (signal.aborted) return null;
    const isCovered = installRead(thread, page, dispatch);
    reads.noteReply(isCovered);
    if (isCovered) thread.sends.retireShownBy(readSequence, newest.entries);
    return null;
  } catch (error) {
    // Otherwise the failure would show for a moment, and then the rows of the last run.
    await seeding;
    if (signal.aborted) return null;
    if (!(error instanceof ClientError)) {
      reads.pause();
      throw error;
    }
    if (newest.installGeneration === installGeneration) reads.noteFailure(error.failure);
    return error;
  } finally {
    if (!signal.aborted) {
      onEnded();
      settle(thread);
    }
  }
}
