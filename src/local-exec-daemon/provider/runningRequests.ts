import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { damagedFrameReply, errorReplyFor } from '../executor/errorReplies.ts';
import type { OriginExecutor } from '../executor/executorContract.ts';
import type { ExecutorRequest } from '../executor/executorRequest.ts';
import type { Respond } from '../executor/executorResponse.ts';
import { releaseUpload } from '../uploads/uploadSpool.ts';

/** Counted separately for commands and for everything else, so that a listing doesn't wait until a build has ended. */
const MOST_IN_FLIGHT = 8;
const ABANDONED = 'The computer disconnected before the request could start.';
const CANCELLED = 'The request was cancelled.';

type Work = Exclude<ExecutorRequest, { kind: 'cancel' | 'retire-approval' }>;

function isCommand(request: Work): boolean {
  const message = request.kind === 'exec' && parseJsonOrUndefined(request.serverMessageJson);
  return isUnknownRecord(message) && ('shellStreamArgs' in message || 'backgroundShellSpawnArgs' in message);
}

export interface RunningRequestsDeps {
  executor(): OriginExecutor;
  respond: Respond;
  /** Called when nobody waits for the request's output any more. */
  onCancelled?(requestId: string): void;
  onEnded?(requestId: string): void;
  onCountChanged(): void;
  log(line: string): void;
}

/** Runs a transport's requests, a few at a time. Cancels and retirements never wait behind the others. */
export function createRunningRequests(deps: RunningRequestsDeps) {
  const inflight = new Map<string, Promise<void>>();
  const commandIds = new Set<string>();
  const backlog = new Map<string, Work>();

  const fail = (request: ExecutorRequest, error: unknown) => {
    releaseUpload(request);
    const reply = errorReplyFor(request, error);
    if (reply) void deps.respond(reply);
  };
  const handle = async (request: ExecutorRequest) => deps.executor().handle(request, deps.respond);

  const run = (request: Work) => {
    const { requestId } = request;
    const ended = handle(request)
      .catch((error: unknown) => fail(request, error))
      .then(() => {
        releaseUpload(request);
        inflight.delete(requestId);
        commandIds.delete(requestId);
        deps.onEnded?.(requestId);
        startWaiting();
        deps.onCountChanged();
      });
    inflight.set(requestId, ended);
    if (isCommand(request)) commandIds.add(requestId);
  };
  const startWaiting = () => {
    for (const [requestId, request] of backlog) {
      const runningCount = isCommand(request) ? commandIds.size : inflight.size - commandIds.size;
      if (runningCount >= MOST_IN_FLIGHT) continue;
      backlog.delete(requestId);
      run(request);
    }
  };
  const dropWaiting = (request: Work, reason: string) => {
    backlog.delete(request.requestId);
    fail(request, new Error(reason));
  };
  const cancelRunning = (requestId: string, failureLine: string) => {
    if (!inflight.has(requestId)) return;
    deps.onCancelled?.(requestId);
    handle({ kind: 'cancel', requestId }).catch((error: unknown) =>
      deps.log(`${failureLine}: ${errorLogTag(error)}`),
    );
  };
  const cancel = (requestId: string) => {
    const waiting = backlog.get(requestId);
    if (waiting) dropWaiting(waiting, CANCELLED);
    else cancelRunning(requestId, `cancel failed for ${requestId}`);
  };

  return {
    startRequest(request: ExecutorRequest) {
      if (request.kind === 'cancel') return cancel(request.requestId);
      if (request.kind === 'retire-approval')
        return void handle(request).catch((error: unknown) =>
          deps.log(`retire failed: ${errorLogTag(error)}`),
        );
      if (inflight.has(request.requestId) || backlog.has(request.requestId)) return releaseUpload(request);
      backlog.set(request.requestId, request);
      startWaiting();
      deps.onCountChanged();
    },
    fail,
    /** Refuses a damaged request, whose sender would otherwise wait for ever. */
    refuseDamaged(kind: unknown, requestId: string) {
      if (!inflight.has(requestId) && !backlog.has(requestId))
        void deps.respond(damagedFrameReply(kind, requestId));
    },
    abandonWork() {
      for (const request of backlog.values()) dropWaiting(request, ABANDONED);
      for (const requestId of inflight.keys())
        cancelRunning(requestId, `cancel failed for abandoned ${requestId}`);
    },
    drained: () => Promise.all(inflight.values()),
    isRunning: (requestId: string) => inflight.has(requestId),
    backlogIds: () => [...backlog.keys()],
    inflightCount: () => inflight.size,
  };
}
export type RunningRequests = ReturnType<typeof createRunningRequests>;
