import type { TailPage, TailRead } from '../../contracts/coordinator/tailPage.ts';
import { clamp } from '../../foundation/clamp.ts';
import { type AgentState, applyListing } from './agentState.ts';
import { transcriptKey } from './agentStates.ts';
import type { CatchUp } from './catchUp.ts';
import { acceptGeneration, isOtherGeneration } from './generations.ts';
import { pageOfListing, readFactsOf } from './listedPage.ts';
import type { RowsBatches } from './rowsBatch.ts';
import type { TailWork } from './tailWork.ts';

const LONGEST_PAGE = 200;

export type ReadTranscript = (read: TailRead, signal?: AbortSignal) => Promise<TailPage>;

export interface TranscriptReadsDeps {
  work: TailWork;
  batches: RowsBatches;
  catchUp: CatchUp;
  lifetime: AbortSignal;
  /** Reopens a watch that ended for want of Bots, for the Bot that is read now. */
  resumeWatch(): void;
  /** The open stream has no cursor for a transcript that is followed now. */
  replaceStream(): void;
}

/** Answers the pages' reads from the backend's listings. */
export function createTranscriptReads(deps: TranscriptReadsDeps): ReadTranscript {
  const { work, batches, catchUp, lifetime } = deps;
  const { backend, states, queue } = work;
  const superseded = () => new Error('server transcript read superseded');

  const readPage = async (state: AgentState, read: TailRead, signal: AbortSignal): Promise<TailPage> => {
    const { agentId, sessionId } = state;
    const limit = clamp(Math.floor(read.limit), 1, LONGEST_PAGE);
    const { beforeSeq, unreadBoundaryAt } = read;
    // History has to be that of the transcript the pages show; the newest page may begin a new one.
    const isHistory = beforeSeq !== undefined;
    const listing = await backend.list(
      {
        agentId,
        sessionId,
        limit: limit + 1,
        ...(isHistory && { beforeSeq: BigInt(beforeSeq) }),
        ...(isHistory && state.generation !== 0 && { generation: state.generation }),
        ...(unreadBoundaryAt !== undefined && { unreadBoundaryMs: BigInt(Math.floor(unreadBoundaryAt)) }),
      },
      signal,
    );
    const { generation } = listing;
    const hasMore = listing.entries.length > limit;
    const ofPage = listing.entries.slice(0, limit);
    const bodies = await work.resolveBodies({ agentId, sessionId, generation }, listing.entries, signal);
    signal.throwIfAborted();
    if (!states.isCurrent(state)) throw superseded();
    const unresolved = ofPage.filter((row) => !bodies.has(row.seq));
    // Missing bodies would never be added to a page of history. Rows of the newest page wait for theirs.
    if (isHistory && unresolved.length > 0)
      throw new Error(
        `${unresolved.length} row body(ies) in the history page for ${agentId} could not be resolved`,
      );

    const isSameTranscript = generation === 0 || !isOtherGeneration(state, generation);
    if (!acceptGeneration(states, state, generation) || (isHistory && !isSameTranscript)) throw superseded();
    const rows = listing.entries.toReversed();
    states.tell(state, applyListing(state, rows, bodies));
    state.isListedUpdatedSeqLocked = listing.updatedSeqLocked;
    // Settling may list again, and then this page is older than what has been told.
    const ordered = states.stampOf(state);
    await batches.settle(state, signal);
    return {
      ...pageOfListing(rows, bodies, { limit, hasMore }),
      ...(!isHistory && readFactsOf(listing)),
      ordered,
    };
  };

  return (read, callerSignal) =>
    queue.run(transcriptKey(read.id, read.sessionId), async () => {
      if (lifetime.aborted) throw new Error('server transcript tail stopped');
      const signal = callerSignal ? AbortSignal.any([callerSignal, lifetime]) : lifetime;
      signal.throwIfAborted();
      const state = states.lookUp(read.id, read.sessionId);
      const isNew = !state.isKnown;
      deps.resumeWatch();
      try {
        const page = await readPage(state, read, signal);
        if (!states.isCurrent(state)) throw superseded();
        if (state.stream.kind === 'absent') deps.replaceStream();
        if (isNew) catchUp.noteFirstRead(state, read);
        return page;
      } catch (error) {
        throw states.isCurrent(state) ? error : superseded();
      }
    });
}
