import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { normalizeSessionId, parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ThreadId } from '../transcript/transcriptKey.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import { type PendingReaction, reactionOf } from './entryReactions.ts';
import {
  type ReactionSyncEvent,
  type ReactionSyncState,
  type Reactor,
  shownValueOf,
} from './reactionState.ts';
import { reduceReactionSync } from './reactionSync.ts';

export interface ReactionPlace {
  agentId: string;
  sessionId?: string;
  entryId: string;
}

export interface ReactionRequest extends ReactionPlace {
  emoji: string;
}

/** What a tap is to bring about, whichever way it is sent. */
export interface ExpectedReaction extends ReactionRequest {
  expectedPresent: boolean;
  /** The viewer, as reactions name them. */
  by: string;
}

type Entries = readonly TranscriptEntry[];

/** Runs the reaction sync: holds its states, makes its sends, arms its waits. */
export interface ReactionSends {
  /** Reactions on their way, by `reactionKeyOf`. */
  pending: CellView<ReadonlyMap<string, PendingReaction>>;
  /** What the viewer's newest tap is to bring about. */
  expected: CellView<ExpectedReaction | null>;
  noteTap(expected: ExpectedReaction): void;
  /** Shows at once. A failure takes it back, and goes to `onFailed`. */
  toggleReaction(tap: ReactionRequest & { entry: TranscriptEntry; reactor: Reactor }): void;
  /** Sends a reaction that shows only once the transcript has it. */
  reactToMessage(request: ReactionRequest): void;

  /** With `before`, an update that didn't change the viewer's reaction isn't taken as a report of it. */
  reconcile(thread: ThreadId, entry: TranscriptEntry, before?: TranscriptEntry): void;
  /** A baseline says nothing of entries outside it, and their updates may have been missed. */
  rereadHeldOutside(thread: ThreadId, entries: Entries): void;
  settleRead(read: ThreadId & { readSequence: number; entries: Entries }): void;
  clearThread(agentId: string, sessionId: string): void;
  reset(): void;
}

export interface ReactionSendsDeps {
  send(request: ReactionRequest): Promise<unknown>;
  transcript: Pick<TranscriptStore, 'rereadEntry' | 'readSequence'>;
  clock: Clock;
  /** The reaction didn't come about. */
  onFailed(error: unknown): void;
}

interface Held {
  place: ReactionPlace;
  state: ReactionSyncState;
  wait?: Handle;
}

/** A thread's entries are those of its conversation. */
const conversationOf = ({ sessionId }: Pick<ReactionPlace, 'sessionId'>) =>
  parentOfSession(normalizeSessionId(sessionId));

export const reactionKeyOf = ({ agentId, entryId, ...place }: ReactionPlace): string =>
  [agentId, conversationOf(place), entryId].join('\0');

export function createReactionSends({ send, transcript, clock, onFailed }: ReactionSendsDeps): ReactionSends {
  const waits = {
    echo: createDelayPolicy({ name: 'reaction-echo', delayMs: 5_000, clock }),
    reread: createDelayPolicy({ name: 'reaction-reread', delayMs: 3_000, clock }),
  };
  const held = new Map<string, Held>();
  const pending = createCell<ReadonlyMap<string, PendingReaction>>(new Map(), { name: 'pending-reactions' });
  const expected = createCell<ExpectedReaction | null>(null, { name: 'expected-reaction' });
  let lastSendId = 0;
  let resets = 0;

  const marks = () => ({ nowMs: clock.now(), readSequence: transcript.readSequence() });
  const publish = () =>
    pending.set(
      new Map(
        [...held].map(([key, { state }]) => [key, { reactor: state.reactor, value: shownValueOf(state) }]),
      ),
    );
  const reread = ({ agentId, sessionId, entryId }: ReactionPlace) =>
    reportOutcome('reaction-reread', transcript.rereadEntry(agentId, entryId, { sessionId }));

  const dispatch = (place: ReactionPlace, event: ReactionSyncEvent) => {
    const key = reactionKeyOf(place);
    const before = held.get(key);
    const { next, wait, send: started, resync } = reduceReactionSync(before?.state ?? null, event);
    const keepsWaiting = next && !wait && !started;
    if (!keepsWaiting) before?.wait?.dispose();
    const armed =
      wait &&
      waits[wait.kind].arm(() => dispatch(place, { kind: 'expire', sendId: wait.sendId, marks: marks() }));
    if (next) held.set(key, { place, state: next, wait: keepsWaiting ? before?.wait : armed });
    else held.delete(key);
    publish();
    if (started) void run(place, started);
    if (resync) reread(place);
  };
  async function run(place: ReactionPlace, { id: sendId, emoji }: { id: number; emoji: string }) {
    const end = (kind: 'ack' | 'fail') =>
      dispatch(place, { kind, sendId, nextSendId: ++lastSendId, marks: marks() });
    try {
      await send({ ...place, emoji });
    } catch (error) {
      end('fail');
      const state = held.get(reactionKeyOf(place))?.state;
      if (state?.state === 'rolled-back' && state.failed.id === sendId) onFailed(error);
      return;
    }
    end('ack');
  }
  const heldIn = ({ agentId, sessionId }: ThreadId) =>
    [...held.values()].filter(
      ({ place, state }) => place.agentId === agentId && state.sessionId === sessionId,
    );
  const drop = (isMeant: (place: ReactionPlace) => boolean) => {
    for (const [key, { place, wait }] of held) {
      if (!isMeant(place)) continue;
      wait?.dispose();
      held.delete(key);
    }
    publish();
  };

  return {
    pending,
    expected,
    noteTap: expected.set,
    toggleReaction({ agentId, entryId, emoji, entry, reactor, ...tap }) {
      const sessionId = conversationOf(tap);
      const server = reactionOf(entry, reactor);
      const sendId = ++lastSendId;
      dispatch(
        { agentId, sessionId, entryId },
        { kind: 'tap', emoji, server, reactor, sessionId, sendId, marks: marks() },
      );
    },
    reactToMessage(request) {
      const resetsBefore = resets;
      send(request).catch((error: unknown) => resets === resetsBefore && onFailed(error));
    },
    reconcile(thread, entry, before) {
      const known = held.size === 0 ? undefined : held.get(reactionKeyOf({ ...thread, entryId: entry.id }));
      if (!known) return;
      const server = reactionOf(entry, known.state.reactor);
      if (before && reactionOf(before, known.state.reactor) === server) return;
      dispatch(known.place, { kind: 'report', server, arrival: clock.now(), nextSendId: ++lastSendId });
    },
    rereadHeldOutside(thread, entries) {
      for (const { place } of heldIn(thread))
        if (!entries.some(({ id }) => id === place.entryId)) reread(place);
    },
    settleRead({ readSequence, entries, ...thread }) {
      for (const { place, state } of heldIn(thread)) {
        const entry = entries.find(({ id }) => id === place.entryId);
        if (entry)
          dispatch(place, {
            kind: 'read',
            server: reactionOf(entry, state.reactor),
            readSequence,
            nextSendId: ++lastSendId,
          });
      }
    },
    clearThread: (agentId, sessionId) =>
      drop((place) => place.agentId === agentId && conversationOf(place) === sessionId),
    reset() {
      resets++;
      expected.set(null);
      drop(() => true);
    },
  };
}
