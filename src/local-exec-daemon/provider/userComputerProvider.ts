import type { Clock } from '../../foundation/clock.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import type { LocalExecutor } from '../executor/executorContract.ts';
import type { UploadSpool } from '../uploads/uploadSpool.ts';
import type { Channel } from './backendLine.ts';
import { type HelloInputs, helloOf } from './hello.ts';
import { createKeepAlives } from './keepAlives.ts';
import { createPolling } from './polling.ts';
import { createProviderTiming } from './providerTiming.ts';
import { createReplyQueue } from './replyQueue.ts';
import { createRunningRequests } from './runningRequests.ts';
import { createSubmitter } from './submit.ts';
import type { TakenRequests } from './takenRequests.ts';
import { createWatchLoop, type WatchLoopDeps } from './watchLoop.ts';

export interface CloseOptions {
  /** Tells the backend at once that this computer is gone. */
  withdrawPresence: boolean;
}

/** Serves this computer to the backend, for one account and never for another. */
export interface UserComputerProvider {
  rehelloIfChanged(): Promise<{ kind: 'done'; hasRehelloed: boolean } | { kind: 'failed'; cause: unknown }>;
  noteNetworkChange(): void;
  noteBackendReturn(): void;
  inflightCount(): number;
  close(options: CloseOptions): Promise<void>;
}

export interface ProviderOptions
  extends Pick<WatchLoopDeps, 'resolveChannel' | 'createClient' | 'onLoopEvent'> {
  accountScope: string;
  executor: LocalExecutor;
  taken: TakenRequests;
  /** The spool that the clients fill. */
  uploads: UploadSpool;
  getStanding(): string;
  isSupervised(): boolean;
  variant: string;
  onInflightChanged(): void;
  clock: Clock;
  log(line: string): void;
}

export function startUserComputerProvider(options: ProviderOptions): UserComputerProvider {
  const { accountScope, executor, taken, uploads } = options;
  const log = (line: string) => options.log(`[user-computer-provider] ${line}`);
  const timing = createProviderTiming(options.clock);
  const closer = new AbortController();
  const closing = closer.signal;
  const replies = createReplyQueue();
  const cancelledIds = new Set<string>();
  let helloed: HelloInputs | undefined;
  let closed: Promise<void> | undefined;

  const readHelloInputs = async ({ serverAuthoritative }: Channel): Promise<HelloInputs> => ({
    standing: options.getStanding(),
    supervised: options.isSupervised(),
    serverAuthoritative,
    localTools: await executor.localTools(accountScope),
  });
  const loop = createWatchLoop({
    ...options,
    resolveChannel() {
      const channel = options.resolveChannel();
      return channel?.accountScope === accountScope ? channel : null;
    },
    async hello(channel) {
      helloed = await readHelloInputs(channel);
      return helloOf(executor, options.variant, helloed);
    },
    onAnswer({ hasRequests }) {
      if (hasRequests) polling.requestPoll();
      submitter.flush();
    },
    abandonWork: () => requests.abandonWork(),
    timing,
    log,
  });
  const line = loop.access;

  const requests = createRunningRequests({
    executor: () =>
      executor.forOrigin({
        key: `backend:${accountScope}`,
        accountScope,
        serverAuthoritative: loop.heldChannel()?.serverAuthoritative ?? false,
      }),
    respond(response) {
      const room = replies.push(response);
      submitter.flush();
      return room;
    },
    onCancelled(requestId) {
      cancelledIds.add(requestId);
      replies.mute(requestId);
    },
    onEnded(requestId) {
      replies.forget(requestId);
      polling.requestPoll();
    },
    onCountChanged: options.onInflightChanged,
    log,
  });
  const polling = createPolling({ line, requests, taken, uploads, timing, closing, log });
  const submitter = createSubmitter({
    line,
    replies,
    timing,
    closing,
    isCancelled: (requestId) => cancelledIds.has(requestId),
    noteHeard: (requestIds) => keepAlives.noteHeard(requestIds),
    onFileBroken(requestId) {
      replies.failFile(requestId);
      if (!requests.isRunning(requestId)) replies.forget(requestId);
    },
    log,
  });
  const keepAlives = createKeepAlives({
    line,
    waitingIds: () => [...requests.backlogIds(), ...replies.requestIds()],
    submitting: submitter.submitting,
    isRunning: requests.isRunning,
    cancelledIds,
    timing,
  });

  const rehelloWhenInputsChanged = async () => {
    const channel = loop.heldChannel();
    const hasChanged =
      loop.hasChannelChanged() ||
      (channel !== undefined &&
        helloed !== undefined &&
        !areJsonValuesEqual(await readHelloInputs(channel), helloed));
    if (hasChanged) loop.rehello();
    return hasChanged;
  };
  const close = async ({ withdrawPresence }: CloseOptions) => {
    closer.abort();
    const withdrawn = withdrawPresence ? loop.stopWatchingAndWithdraw() : undefined;
    requests.abandonWork();
    await polling.idle();
    await requests.drained();
    await submitter.submitAllOnClose();
    loop.stop();
    await withdrawn;
  };

  timing.keepAlive.start(keepAlives.sendKeepAlives, closing);
  void loop.runLoop();
  return {
    rehelloIfChanged: () =>
      rehelloWhenInputsChanged().then(
        (hasRehelloed) => ({ kind: 'done', hasRehelloed }),
        (cause: unknown) => ({ kind: 'failed', cause }),
      ),
    noteNetworkChange: loop.noteNetworkChange,
    noteBackendReturn: loop.noteBackendReturn,
    inflightCount: requests.inflightCount,
    close: (closeOptions) => (closed ??= close(closeOptions)),
  };
}
