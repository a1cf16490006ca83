import { isBackendUnreachable } from '../../foundation/errors/backendUnreachable.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { sumOf } from '../../foundation/sumOf.ts';
import { RetryExhaustedError } from '../../foundation/timing/retry.ts';
import { type BackendLine, isCredentialRefusal, type LineAccess } from './backendLine.ts';
import { ANSWER_BUDGET_MS, type ProviderTiming, SUBMIT_ATTEMPTS } from './providerTiming.ts';
import type { ReplyQueue } from './replyQueue.ts';
import type { Reply } from './responseFrames.ts';

export interface SubmitterDeps {
  line: LineAccess;
  replies: ReplyQueue;
  timing: ProviderTiming;
  closing: AbortSignal;
  isCancelled(requestId: string): boolean;
  noteHeard(requestIds: readonly string[]): void;
  onFileBroken(requestId: string): void;
  log(line: string): void;
}

export const sendReplies = (line: BackendLine, batch: readonly Reply[], signal: AbortSignal) =>
  line.client.submitOrvoBotUserComputerResponses(
    { ...line.identity, frames: batch.map(({ requestId, frame }) => ({ requestId, frame })) },
    { signal },
  );

/**
 * How long a reply is kept while submits fail. While the backend can't be reached, a command's output is kept too:
 * without it, the exit that comes later would say that all went well and nothing was printed.
 */
const budgetOf = ({ frame, budgetMs }: Reply, isUnreachable: boolean) =>
  budgetMs ?? (isUnreachable && frame.case === 'client' ? ANSWER_BUDGET_MS : undefined);

/** Brings the queued answers to the backend, one batch at a time. */
export function createSubmitter(deps: SubmitterDeps) {
  const { line, replies, timing, closing, log } = deps;
  const { clock } = timing;
  let submitting: { batch: Reply[]; since: number } | undefined;
  let runner: Promise<void> | undefined;
  let closingRetryAttempt = 0;
  let isRetryPending = false;

  const keepAnswers = (batch: Reply[], since: number, failure: unknown) => {
    const isUnreachable = isBackendUnreachable(failure);
    const wanted = batch.filter(({ requestId }) => !deps.isCancelled(requestId));
    const lasting = wanted.filter((reply) => budgetOf(reply, isUnreachable) !== undefined);
    const kept = lasting
      .map((reply) => ({ failingSince: since, ...reply }))
      .filter((reply) => clock.monotonicNow() - reply.failingSince < budgetOf(reply, isUnreachable)!);
    // Their size may have kept them back, so the others go first.
    replies.postpone(kept);

    const cause = errorLogTag(failure);
    const pastCount = lasting.length - kept.length;
    const past = pastCount > 0 ? `, including ${pastCount} closing frames past their retry budget` : '';
    log(
      lasting.length === 0
        ? `dropping ${batch.length}-frame response batch after ${SUBMIT_ATTEMPTS} failed submits: ${cause}`
        : `after ${SUBMIT_ATTEMPTS} failed submits, keeping ${kept.length} of ${batch.length} response frames and dropping the rest${past}: ${cause}`,
    );
    const pieces = wanted.filter(({ frame, budgetMs }) => frame.case === 'file' && budgetMs === undefined);
    for (const requestId of new Set(pieces.map((piece) => piece.requestId))) deps.onFileBroken(requestId);
    return kept.length;
  };

  /** Gives the number of frames that were kept back. */
  const submit = async (used: BackendLine, batch: Reply[]) => {
    const since = clock.monotonicNow();
    submitting = { batch, since };
    const deadline = timing.data(sumOf(batch.map(({ size }) => size)));
    try {
      const { acceptedCount } = await timing.submitRetry.runWithRetry(
        (_, attempt) => deadline.run((signal) => sendReplies(used, batch, signal), attempt),
        closing,
      );
      closingRetryAttempt = 0;
      deps.noteHeard(batch.map(({ requestId }) => requestId));
      if (acceptedCount < batch.length)
        log(
          `server accepted ${acceptedCount} of ${batch.length} response frames; the rest were not queued for this machine`,
        );
    } catch (failure) {
      const cause = failure instanceof RetryExhaustedError ? failure.cause : failure;
      const isRefused = isCredentialRefusal(cause);
      if (!isRefused && !closing.aborted) return keepAnswers(batch, since, cause);
      replies.requeue(batch);
      if (isRefused) line.rejectCredential(used);
    } finally {
      submitting = undefined;
    }
    return 0;
  };

  const flushLater = () => {
    if (isRetryPending) return;
    isRetryPending = true;
    void timing.closingRetry
      .schedule(++closingRetryAttempt, closing)
      .elapsed.catch(() => {})
      .then(() => {
        isRetryPending = false;
        flush();
      });
  };
  const run = async () => {
    // Answers from the same turn of the event loop are sent together.
    await new Promise(setImmediate);
    for (
      let used = line.proven();
      used && !closing.aborted && replies.readyCount() > 0;
      used = line.proven()
    ) {
      const keptCount = await submit(used, replies.takeBatch());
      if (keptCount > 0 && keptCount === replies.readyCount()) {
        flushLater();
        break;
      }
    }
    runner = undefined;
  };
  const flush = () => void (runner ??= run());

  return {
    flush,
    submitting: () => submitting,
    async submitAllOnClose() {
      await runner;
      for (let used = line.proven(); used && replies.readyCount() > 0; used = line.proven()) {
        const batch = replies.takeBatch();
        try {
          await timing.control.run((signal) => sendReplies(used, batch, signal));
        } catch (error) {
          return log(`dropping ${batch.length}-frame response batch on close: ${errorLogTag(error)}`);
        }
      }
    },
  };
}
export type Submitter = ReturnType<typeof createSubmitter>;
