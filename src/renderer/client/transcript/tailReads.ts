import type { CallOptions } from '../../../foundation/edge/portSession.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { TailPage, TailRead } from '../../../contracts/coordinator/tailPage.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { isRefusedFailure } from '../reads/failureKinds.ts';
import { dispatchOf, installRead } from './installRead.ts';
import { publishThread } from './publishThread.ts';
import { endResyncSpan, noteCoveringRead } from './resync.ts';
import { seedThread } from './seed.ts';
import { retireSendsShownBy } from './threadSends.ts';
import {
  isFollowed,
  isReading,
  isResyncing,
  tailRequestOf,
  type TranscriptThread,
  windowOf,
} from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

export type ReadTail = (read: TailRead) => Promise<TailPage>;

/** Losing a race once or twice is normal. After that the backoff paces the reads. */
const READS_WITHOUT_PAUSE = 3;
const REREAD_PATIENCE_MS = 10_000;

/** Ends every change of a thread: begins the read that it needs now, and publishes. */
export function settle(thread: TranscriptThread): void {
  if (!isResyncing(thread)) endResyncSpan(thread, 'covered');
  const isOwed = thread.isActivityRefreshQueued || (isResyncing(thread) && !thread.lastFailure);
  if (isOwed && isFollowed(thread) && !isReading(thread) && thread.fruitlessReads < READS_WITHOUT_PAUSE)
    startTailRead(thread);
  publishThread(thread);
  thread.backoff.evaluate();
}

/** Whether the backoff is to read again. A refusal lasts until the connection changes. */
export function needsAnotherRead(thread: TranscriptThread): boolean {
  if (!isFollowed(thread)) return false;
  return thread.lastFailure
    ? !isRefusedFailure(thread.lastFailure)
    : thread.fruitlessReads >= READS_WITHOUT_PAUSE;
}

/** Nobody waits for these reads, so they wake no box unless told to. */
export function startTailRead(
  thread: TranscriptThread,
  {
    demand = 'background',
    isFromReread = false,
  }: Pick<CallOptions, 'demand'> & { isFromReread?: boolean } = {},
): void {
  abandonTailRead(thread);
  const { source, clock } = thread.shared;
  const abort = new AbortController();
  const { signal } = abort;
  thread.tailRead = { abort, startedAtMs: clock.monotonicNow(), isFromReread };
  const reading = runRead(thread, (read) => source.getAgentTranscriptTail(read, { demand, signal }), {
    signal,
    onEnded: () => (thread.tailRead = null),
  });
  reportOutcome('transcript', reading);
  thread.backoff.evaluate();
}

export function abandonTailRead(thread: TranscriptThread): void {
  thread.tailRead?.abort.abort();
  thread.tailRead = null;
}

/** A read in flight may have begun too early to know, so another one follows it. */
export function refreshThread(thread: TranscriptThread): void {
  if (isReading(thread)) thread.isActivityRefreshQueued = true;
  else startTailRead(thread);
}

export function rereadThread(thread: TranscriptThread): void {
  const { tailRead, shared } = thread;
  const isStuck =
    tailRead?.isFromReread && shared.clock.monotonicNow() - tailRead.startedAtMs > REREAD_PATIENCE_MS;
  if (isStuck || !isReading(thread)) startTailRead(thread, { isFromReread: true });
}

/** The person asked, so the box is woken for it. */
export function retryThread(thread: TranscriptThread): void {
  thread.lastFailure = null;
  startTailRead(thread, { demand: 'person' });
  settle(thread);
}

/** Fails only while the thread has never been installed. */
export async function openThread(thread: TranscriptThread, read: ReadTail): Promise<void> {
  const { signal } = thread.lifetime;
  thread.foregroundLoads++;
  thread.lastFailure = null;
  const reading = runRead(thread, read, { signal, onEnded: () => thread.foregroundLoads-- });
  settle(thread);
  const error = await reading;
  if (error && !signal.aborted && !windowOf(thread).isInstalled) throw error;
}

/** Gives the failure that it has put on record, if any. Once `signal` aborts, the thread is left alone. */
async function runRead(
  thread: TranscriptThread,
  read: ReadTail,
  { signal, onEnded }: { signal: AbortSignal; onEnded(): void },
): Promise<ClientError | null> {
  const dispatch = dispatchOf(thread);
  const { unreadBoundaryAt, readSequence } = dispatch;
  const { installGeneration } = thread;
  thread.isActivityRefreshQueued = false;
  if (isResyncing(thread) && windowOf(thread).isInstalled) noteCoveringRead(thread);
  const seeding = seedThread(thread);
  try {
    const page = await read({
      ...tailRequestOf(thread.id, PAGE_ENTRIES),
      ...(unreadBoundaryAt !== null && { unreadBoundaryAt }),
    });
    if (signal.aborted) return null;
    const isCovered = installRead(thread, page, dispatch);
    thread.fruitlessReads = isCovered ? 0 : thread.fruitlessReads + 1;
    if (isCovered) retireSendsShownBy(thread, readSequence);
    else thread.isActivityRefreshQueued = true;
    return null;
  } catch (error) {
    // Otherwise the failure would show for a moment, and then the rows of the last run.
    await seeding;
    if (signal.aborted) return null;
    if (!(error instanceof ClientError)) {
      thread.fruitlessReads = READS_WITHOUT_PAUSE;
      throw error;
    }
    if (thread.installGeneration === installGeneration) thread.lastFailure = error.failure;
    return error;
  } finally {
    if (!signal.aborted) {
      onEnded();
      settle(thread);
    }
  }
}
