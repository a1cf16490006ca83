import { attemptSync } from '../../foundation/attemptSync.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { OrvoBotUserComputerQueuedRequest } from '../../proto/duzaziru/v1/user_computer_pb.js';
import { releaseUpload, type UploadSpool } from '../uploads/uploadSpool.ts';
import { type BackendLine, isCredentialRefusal, type LineAccess } from './backendLine.ts';
import type { ProviderTiming } from './providerTiming.ts';
import { executorRequestOf } from './requestFrames.ts';
import type { RunningRequests } from './runningRequests.ts';
import type { TakenRequests } from './takenRequests.ts';

const POLL_LIMIT = 16;
const INTERRUPTED =
  'The computer was interrupted after it had taken this request. It may have run, and was not run again.';

export interface PollingDeps {
  line: LineAccess;
  requests: Pick<RunningRequests, 'startRequest' | 'fail' | 'refuseDamaged'>;
  taken: TakenRequests;
  uploads: UploadSpool;
  timing: ProviderTiming;
  closing: AbortSignal;
  log(line: string): void;
}

/** Takes requests from the backend's queue. One poll runs at a time, and acknowledges what the last one brought. */
export function createPolling({ line, requests, taken, uploads, timing, closing, log }: PollingDeps) {
  let ackIds: string[] = [];
  let isRequested = false;
  let runner: Promise<void> | undefined;

  const take = (accountScope: string, queued: OrvoBotUserComputerQueuedRequest) => {
    const read = queued.frame && executorRequestOf(queued.frame);
    const request = read && uploads.claim(read);
    if (!request && queued.frame?.frame.case === 'messagesOp')
      return requests.refuseDamaged('messages-op', queued.frame.requestId);
    if (!request) return;
    // Requests of these kinds only stop something, so a repeated one does no harm.
    if (request.kind === 'cancel' || request.kind === 'retire-approval')
      return requests.startRequest(request);
    const seen = attemptSync(() => taken.take(accountScope, queued));
    if (!seen.ok) requests.fail(request, seen.error);
    else if (seen.value === 'inherited') requests.fail(request, new Error(INTERRUPTED));
    else if (seen.value === 'new') requests.startRequest(request);
    else releaseUpload(request);
  };

  /**
   * A large upload may take long, and with a time limit it would come again and again. So only silence ends the call.
   */
  const poll = async ({ client, identity }: BackendLine) => {
    const silence = new AbortController();
    const watchdog = timing.pollSilence.arm(() => silence.abort());
    const stopListening = uploads.onProgress(watchdog.kick);
    try {
      return await client.pollOrvoBotUserComputerRequests(
        { ...identity, ackIds, limit: POLL_LIMIT },
        { signal: AbortSignal.any([closing, silence.signal]) },
      );
    } finally {
      stopListening();
      watchdog.dispose();
    }
  };

  const pollOnce = async (used: BackendLine) => {
    const answer = await poll(used);
    ackIds = [];
    // Without an acknowledgement, these requests are delivered again to whoever may serve them.
    if (closing.aborted || line.proven()?.channel !== used.channel) return;
    ackIds = answer.requests.map(({ id }) => id);
    for (const queued of answer.requests) take(used.channel.accountScope, queued);
    if (ackIds.length > 0) isRequested = true;
  };

  const run = async () => {
    let failures = 0;
    for (let used = line.proven(); used && isRequested && !closing.aborted; used = line.proven()) {
      isRequested = false;
      try {
        await pollOnce(used).finally(uploads.dropUnclaimed);
        failures = 0;
      } catch (error) {
        isRequested = true;
        if (isCredentialRefusal(error)) line.rejectCredential(used);
        else if (!closing.aborted) {
          if (failures === 0) log(`poll failed: ${errorLogTag(error)}`);
          await timing.pollRetry.schedule(++failures, closing).elapsed.catch(() => {});
        }
      }
    }
  };
  const requestPoll = () => {
    isRequested = true;
    runner ??= run().finally(() => {
      runner = undefined;
      if (isRequested && line.proven() && !closing.aborted) requestPoll();
    });
  };
  return { requestPoll, idle: () => runner };
}
