import type { Handle } from '../../foundation/clock.ts';
import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import { gatewayPaths } from '../../contracts/coordinator/gatewayWire.ts';
import { fetchFrom, type GatewayConnection, type ResolveConnection, sendByGateway } from './connection.ts';
import { isAsleepFailure, TambGatewayUnreachableError } from './failures.ts';
import { type LiveStream, liveStreamAnswers, openLiveStream } from './liveStream.ts';
import type { GatewayPause } from './pause.ts';
import { refusalKindOf } from './refusal.ts';
import { watchForGatewayReturn } from './returnWatch.ts';
import { SseBlockSplitter } from './sseBlocks.ts';
import { gatewayDisconnectReason, StreamInterruption, StreamStalledError } from './streamLoss.ts';
import { type GatewayTiming, RETURN_WATCH_INTERVAL_MS } from './timing.ts';

export interface EventLoopDeps {
  resolve: ResolveConnection;
  timing: GatewayTiming;
  pause: GatewayPause;
  dispatchBlock(block: string, stream: LiveStream): void;
  report(report: CoordinatorReport): void;
  /** A new stream is open; its first event hasn't come yet. */
  onConnected(): void;
  onLost(): void;
  /** The stream is still closed, but the box has fallen asleep, or no longer sleeps. */
  onSleepChanged(): void;
}

export interface EventLoop {
  /** Keeps an event stream open until the loop is closed. */
  run(): Promise<void>;
  isLive(): boolean;
  /** Whether the box sleeps, by the last attempt to open the stream. */
  isBoxAsleep(): boolean;
  /** Settles once a stream that began after this call is open. */
  forceReconnect(cause?: string): Promise<void>;
  noteNetworkReturn(): Promise<{ reconnecting: boolean }>;
  /** A command was answered: a box that was asleep isn't any more. */
  noteAnswered(): void;
  close(): void;
}

/** The time from the first failure after a connection to the next connection. */
export interface FailureEpisode {
  failedAttempts: number;
  startedAtMs: number;
  sawUnhealthyGateway: boolean;
}

const CLOSED = 'gateway client is closed';

export function createEventLoop(deps: EventLoopDeps): EventLoop {
  const { resolve, timing, pause, report } = deps;
  const { clock } = timing;
  let isClosed = false;
  /** Grows with each forced reconnect and network return, after which the next attempt begins at once. */
  let generation = 0;
  let pending: { generation: number; done: PromiseWithResolvers<void> } | null = null;
  /** Aborts the attempt or the wait that runs now. */
  let current = new AbortController();
  let isWaitingForBox = false;
  let isBoxAsleep = false;
  let live: LiveStream | null = null;
  let lastResolved: GatewayConnection | null = null;
  let episode: FailureEpisode | null = null;

  const beginAnew = (cause: string | null) => {
    generation++;
    current.abort(new StreamInterruption(cause));
  };

  const connect = async (
    connection: GatewayConnection,
    signal: AbortSignal,
  ): Promise<[GatewayConnection, ReadableStream<Uint8Array>]> => {
    lastResolved = connection;
    const reply = await timing.connectDeadline.run(
      (connecting) =>
        fetchFrom(connection, gatewayPaths.events, {
          // The deadline's own signal falls silent once the headers are there; the stream outlives it.
          signal: AbortSignal.any([signal, connecting]),
        }),
      signal,
    );
    if (reply.ok && reply.body) return [connection, reply.body];
    await reply.body?.cancel();
    throw new TambGatewayUnreachableError(
      refusalKindOf(reply),
      `The event stream was refused: ${reply.status}`,
      { httpStatus: reply.status, attemptedBaseUrl: connection.baseUrl },
    );
  };

  const stream = async (body: ReadableStream<Uint8Array>, of: LiveStream, attempt: AbortController) => {
    const splitter = new SseBlockSplitter((block) => deps.dispatchBlock(block, of));
    const watchdog = timing.stallWatchdog.arm(() => attempt.abort(new StreamStalledError()));
    try {
      for await (const chunk of body) {
        watchdog.kick();
        splitter.push(chunk);
      }
    } finally {
      watchdog.dispose();
    }
  };

  /** Returns the failure that ended the attempt. A stream that the gateway closes has failed, too. */
  const attempt = async (): Promise<unknown> => {
    const controller = new AbortController();
    current = controller;
    const attemptGeneration = generation;
    let hasConnected = false;
    const ended = new AbortController();
    let failure: unknown = new Error('The gateway closed the event stream.');
    try {
      const { signal } = controller;
      const [connection, body] = await sendByGateway(resolve, { path: 'gateway', signal }, (found) =>
        connect(found, signal),
      );
      signal.throwIfAborted();
      hasConnected = true;
      isBoxAsleep = false;
      episode = null;
      live = openLiveStream(connection, ended.signal);
      report({ kind: 'stream-connected', generation: attemptGeneration });
      if (pending && pending.generation <= attemptGeneration) {
        pending.done.resolve();
        pending = null;
      }
      deps.onConnected();
      await stream(body, live, controller);
    } catch (error) {
      failure = controller.signal.aborted ? controller.signal.reason : error;
    }
    live = null;
    ended.abort();
    if (hasConnected && !isClosed) {
      report({
        kind: 'stream-down',
        generation: attemptGeneration,
        ...gatewayDisconnectReason(failure, pause),
      });
      deps.onLost();
    }
    return failure;
  };

  const waitBeforeNext = async (failure: unknown) => {
    const waiting = new AbortController();
    current = waiting;
    episode ??= { failedAttempts: 0, startedAtMs: clock.monotonicNow(), sawUnhealthyGateway: false };
    episode.failedAttempts++;
    const delay = timing.reconnectBackoff.schedule(episode.failedAttempts, waiting.signal);
    isWaitingForBox = isAsleepFailure(failure);
    if (isBoxAsleep !== isWaitingForBox) {
      isBoxAsleep = isWaitingForBox;
      deps.onSleepChanged();
    }
    let watch: Handle | undefined;
    if (delay.delayMs > RETURN_WATCH_INTERVAL_MS && !isWaitingForBox)
      watch = watchForGatewayReturn({ connection: lastResolved, episode, waiting, resolve, timing, pause });
    await delay.elapsed.catch(() => {});
    delay.dispose();
    watch?.dispose();
    waiting.abort();
    isWaitingForBox = false;
  };

  return {
    isLive: () => live !== null,
    isBoxAsleep: () => isBoxAsleep,
    async run() {
      while (!isClosed) {
        const before = generation;
        const failure = await attempt();
        if (isClosed) return;
        if (generation === before) await waitBeforeNext(failure);
        if (generation !== before) episode = null;
      }
    },
    forceReconnect(cause) {
      if (isClosed) return Promise.reject(new Error(CLOSED));
      beginAnew(cause ?? null);
      if (!pending) {
        pending = { generation, done: Promise.withResolvers() };
        // Not everyone who asks for a reconnect waits for it.
        pending.done.promise.catch(() => {});
      }
      return pending.done.promise;
    },
    async noteNetworkReturn() {
      const mayReconnect = () => !isClosed && pause.cause() === null && !pause.isInducedOffline();
      if (!mayReconnect()) return { reconnecting: false };
      if (live) {
        const [asked, before] = [live, generation];
        if (await liveStreamAnswers(asked, { resolve, timing })) return { reconnecting: false };
        const isReplaced = live !== null && live !== asked;
        if (isReplaced || generation !== before || !mayReconnect()) return { reconnecting: false };
      }
      beginAnew('network-return');
      return { reconnecting: true };
    },
    noteAnswered() {
      if (isWaitingForBox) current.abort();
    },
    close() {
      if (isClosed) return;
      isClosed = true;
      current.abort(new Error(CLOSED));
      pending?.done.reject(new Error(CLOSED));
    },
  };
}
