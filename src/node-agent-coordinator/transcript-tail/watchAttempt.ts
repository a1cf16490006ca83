import { elapsedMs, type Handle } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import type { OrvoBotTranscriptWatchFrame } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { ConnectedWatch } from '../routing/ports.ts';
import type { AgentState } from './agentState.ts';
import { isCancellation, isDisabledRefusal, SignedOutError } from './backendFailures.ts';
import type { BackendReturnTracker } from './backendReturn.ts';
import { chooseFollowed, cursorOf } from './cursors.ts';
import type { TailWork } from './tailWork.ts';
import { HEALTHY_AFTER_MS, YOUNGEST_REPLACED_STREAM_MS } from './timing.ts';

const INLINE_BODY_MAX_BYTES = 256 * 1024;

export type PlannedEnd = 'clean' | 'network-return' | 'team-changed';
export type AttemptOutcome =
  { kind: PlannedEnd | 'disabled' | 'signed-out' } | { kind: 'failed'; error: unknown };

export class StreamStalledError extends Error {
  override name = 'StreamStalledError';
  constructor() {
    super('server transcript stream went silent; no frame or heartbeat before the stall watchdog fired');
  }
}

/** Why this side ended a stream that was well. */
class PlannedStop extends Error {
  readonly as: PlannedEnd;
  constructor(as: PlannedEnd) {
    super(`The server transcript stream was ended: ${as}`);
    this.as = as;
  }
}

export interface WatchAttempts {
  /** Opens a stream and follows it to its end. Never rejects. */
  run(lifetime: AbortSignal, onHealthy: () => void): Promise<AttemptOutcome>;
  /** Ends the open stream as planned. */
  end(as: PlannedEnd): void;
  /** Lets the next stream begin soon, since the open one lacks a cursor. */
  replaceSoon(): void;
  isConnected(): boolean;
}

export interface WatchAttemptDeps {
  work: TailWork;
  tracker: BackendReturnTracker;
  /** Tells whether the tail serves Bots in the box. */
  noteGate(isOn: boolean): void;
  /** Whether there is any Bot to follow a stream for. */
  isNeeded(): boolean;
  onConnected(watch: ConnectedWatch): void;
  onDisconnected(watch: { streamId: string }): void;
  onReplayed(state: AgentState): void;
  /** Makes up for what a transcript lacks, as far as that can be had. */
  settle(state: AgentState, signal: AbortSignal): Promise<void>;
  dispatch(frame: OrvoBotTranscriptWatchFrame['frame'], signal: AbortSignal): Promise<void>;
  evict(): void;
}

interface OpenStream {
  end: AbortController;
  openedAt: number;
  replacement: Handle | null;
  isConnected: boolean;
  heartbeats: number;
}

export function createWatchAttempts(deps: WatchAttemptDeps): WatchAttempts {
  const { work, tracker } = deps;
  const { backend, states, log, timing } = work;
  const { clock } = timing;
  let open: OpenStream | null = null;
  /** Grows while streams connect and fall silent before a second heartbeat has shown how often they come. */
  let patience = 1;
  /** The last stream that connected was dead for some time, so news was lost. */
  let isAfterSilence = false;

  const readGate = async (signal: AbortSignal) => {
    const access = await backend.resolveAccess(signal);
    signal.throwIfAborted();
    if (!access.enabled) throw new SignedOutError();
    deps.noteGate(access.legacyEnabled);
  };

  /** One listing costs less than the replay of a whole transcript. */
  const chooseStates = async (signal: AbortSignal) => {
    const chosen = chooseFollowed(states.all().filter((state) => work.serves(state.agentId)));
    const outdated = chosen.filter((state) => state.needsRehydrate);
    await Promise.all(outdated.map((state) => deps.settle(state, signal)));
    return chosen.filter(states.isCurrent);
  };

  const follow = async (stream: OpenStream, signal: AbortSignal, onHealthy: () => void) => {
    const followed = await chooseStates(signal);
    for (const state of followed) state.stream = { kind: 'replaying', through: 0n };
    const streamIds = new Set<string>();
    let connectedAt: number | null = null;
    const watchdog = timing.stallWatchdog.arm(() => stream.end.abort(new StreamStalledError()), patience);
    try {
      const request = {
        cursors: followed.map(cursorOf),
        includeUnlistedAgents: true,
        inlineBodyMaxBytes: INLINE_BODY_MAX_BYTES,
      };
      for await (const { frame } of backend.watch(request, signal)) {
        watchdog.pause();
        if (signal.aborted) break;
        if (frame.case === 'connected') {
          connectedAt = clock.monotonicNow();
          stream.isConnected = true;
          tracker.noteAnswered();
          streamIds.add(frame.value.streamId);
          deps.onConnected({ streamId: frame.value.streamId, isAfterSilence });
          isAfterSilence = false;
        } else if (connectedAt !== null) {
          if (frame.case === 'heartbeat') stream.heartbeats++;
          if (elapsedMs(connectedAt, clock.monotonicNow()) >= HEALTHY_AFTER_MS) onHealthy();
          if (frame.case === 'heartbeat' || (frame.case === 'rows' && !frame.value.replay))
            followed.splice(0).forEach(endReplay);
          await deps.dispatch(frame, signal);
        }
        watchdog.kick();
      }
    } finally {
      watchdog.dispose();
      for (const state of states.all()) state.stream = { kind: 'absent' };
      for (const streamId of streamIds) deps.onDisconnected({ streamId });
    }
  };

  const endReplay = (state: AgentState) => {
    if (state.stream.kind !== 'replaying') return;
    const { through } = state.stream;
    if (through > state.streamAckUpdatedSeq) state.streamAckUpdatedSeq = through;
    state.stream = { kind: 'live' };
    if (states.isCurrent(state)) deps.onReplayed(state);
  };

  const recheckGate = (end: AbortController, signal: AbortSignal) =>
    timing.gateRecheck.start(async () => {
      deps.evict();
      try {
        await readGate(signal);
        if (!deps.isNeeded()) end.abort(new PlannedStop('clean'));
      } catch (error) {
        if (!signal.aborted) log(`server transcript tail gate recheck failed: ${errorMessage(error)}`);
      }
    }, signal);

  return {
    async run(lifetime, onHealthy) {
      const end = new AbortController();
      const signal = AbortSignal.any([lifetime, end.signal]);
      const stream: OpenStream = {
        end,
        openedAt: clock.monotonicNow(),
        replacement: null,
        isConnected: false,
        heartbeats: 0,
      };
      open = stream;
      let recheck: Handle | null = null;
      try {
        await readGate(signal);
        if (!deps.isNeeded()) return { kind: 'disabled' };
        recheck = recheckGate(end, signal);
        await follow(stream, signal, onHealthy);
        signal.throwIfAborted();
        return { kind: 'clean' };
      } catch (error) {
        if (lifetime.aborted) return { kind: 'clean' };
        const { reason } = end.signal;
        const isStalled = reason instanceof StreamStalledError;
        const isPlanned = reason instanceof PlannedStop;
        // Nobody knows how long the last network had been gone.
        const wasDead = isStalled || (isPlanned && reason.as === 'network-return');
        isAfterSilence ||= wasDead && stream.isConnected;
        if (isPlanned) return { kind: reason.as };
        patience = isStalled && stream.isConnected && stream.heartbeats < 2 ? patience + 1 : 1;
        if (isStalled) return { kind: 'failed', error: reason };
        if (isCancellation(error)) return { kind: 'clean' };
        if (error instanceof SignedOutError) return { kind: 'signed-out' };
        return isDisabledRefusal(error) ? { kind: 'disabled' } : { kind: 'failed', error };
      } finally {
        recheck?.dispose();
        stream.replacement?.dispose();
        if (open === stream) open = null;
        end.abort();
      }
    },
    end: (as) => open?.end.abort(new PlannedStop(as)),
    replaceSoon() {
      if (!open || open.replacement) return;
      const { end, openedAt } = open;
      const delayMs = Math.max(0, YOUNGEST_REPLACED_STREAM_MS - elapsedMs(openedAt, clock.monotonicNow()));
      open.replacement = createDelayPolicy({ name: 'transcript-watch-replacement', delayMs, clock }).arm(() =>
        end.abort(new PlannedStop('clean')),
      );
    },
    isConnected: () => open?.isConnected ?? false,
  };
}
