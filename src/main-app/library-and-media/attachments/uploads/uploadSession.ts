import type { Client } from '@connectrpc/connect';
import type { Clock } from '../../../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import { createIdleWatchdogPolicy } from '../../../../foundation/timing/idleWatchdog.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import type {
  AttachmentsMethods,
  BeginOrvoBotAttachmentUploadResponse,
  OrvoBotAttachmentUploadRequestTarget as Target,
} from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { isFetchable, type StoreAccess, StoreStatusError } from '../presignedUrls.ts';
import {
  failureAt,
  isTargetRefused,
  isTransportFailure,
  requireNoRefusal,
  StoreUploadFailure,
} from './uploadFailure.ts';

export const UPLOAD_CALL_TIMEOUT_MS = 30_000;
const TARGET_MARGIN_MS = 60_000;
/** Sessions and addresses that the store has just made last at least this long. */
const LEAST_LIFE_MS = 5 * 60_000;
const LEAST_PUT_MS = 30_000;
/** Several files may share a slow line, each with several parts. */
const SLOWEST_BYTES_PER_MS = 1;
/**
 * A connection that takes nothing for so long has died without a word, as after a change of network. One among many on
 * a slow line is silent for most of a minute, while the system sends what it has taken in advance.
 */
const LONGEST_SILENCE_MS = 60_000;
const PIECE_BYTES = 64 * 1024;

export type UploadClient = Pick<
  Client<typeof AttachmentsMethods>,
  | 'beginOrvoBotAttachmentUpload'
  | 'presignOrvoBotAttachmentUploadParts'
  | 'completeOrvoBotAttachmentUpload'
  | 'abortOrvoBotAttachmentUpload'
>;

export interface UploadSessionDeps extends StoreAccess {
  client(): UploadClient;
  clock: Clock;
}

/** Gives the address for one body, and hears when the store has refused it. */
export interface TargetSource {
  get(): Promise<Target>;
  forget(): void;
}

export type UploadSession = ReturnType<typeof openUploadSession>;

/** The steps of one upload that has begun. Each is tried again when the connection was at fault. */
export function openUploadSession(
  { uploadToken, sessionExpiresAtMs, put }: BeginOrvoBotAttachmentUploadResponse,
  deps: UploadSessionDeps,
) {
  const { client, clock, fetch } = deps;
  /** How far this computer's clock is ahead of the store's, as far as that matters here. */
  let clockLeadMs = 0;
  const storeNowMs = () => clock.now() - clockLeadMs;
  const noteMade = (expiresAtMs: bigint) => {
    clockLeadMs = Math.max(clockLeadMs, clock.now() + LEAST_LIFE_MS - Number(expiresAtMs));
  };
  noteMade(sessionExpiresAtMs);
  if (put) noteMade(put.expiresAtMs);

  const backoff = { initialDelayMs: 250, maxDelayMs: 4000, jitter: 'equal', clock } as const;
  const calls = createRetryPolicy({
    ...backoff,
    name: 'store-attachment-upload-rpc',
    maxAttempts: 3,
    shouldRetry: isTransportFailure,
  });
  const puts = createRetryPolicy({
    ...backoff,
    name: 'store-attachment-upload-put',
    maxAttempts: 4,
    // A presign has had attempts of its own.
    shouldRetry: (error) =>
      !(error instanceof StoreUploadFailure) && (isTransportFailure(error) || isTargetRefused(error)),
  });

  const silence = createIdleWatchdogPolicy({
    name: 'store-attachment-upload-silence',
    idleMs: LONGEST_SILENCE_MS,
    clock,
  });

  async function call<Answer extends Parameters<typeof requireNoRefusal>[1]>(
    stage: 'presign' | 'complete',
    signal: AbortSignal,
    send: (options: { signal: AbortSignal; timeoutMs: number }) => Promise<Answer>,
  ): Promise<Answer> {
    try {
      const answer = await calls.runWithRetry(
        () => send({ signal, timeoutMs: UPLOAD_CALL_TIMEOUT_MS }),
        signal,
      );
      requireNoRefusal(stage, answer);
      return answer;
    } catch (error) {
      throw failureAt(stage, error);
    }
  }

  const putOnce = async ({ url, headers: wanted }: Target, body: Uint8Array, signal: AbortSignal) => {
    if (!isFetchable(url, deps)) throw new StoreUploadFailure('put', 'unfetchable-url');
    const headers = new Headers(wanted);
    const length = String(body.length);
    if ((headers.get('content-length') ?? length) !== length)
      throw new StoreUploadFailure('put', 'length-mismatch');
    headers.set('content-length', length);
    const timeoutMs = LEAST_PUT_MS + Math.ceil(body.length / SLOWEST_BYTES_PER_MS);
    await createDeadlinePolicy({ name: 'store-attachment-upload-put', timeoutMs, clock }).run(
      async (bound) => {
        const stalled = new AbortController();
        const watchdog = silence.arm(() => stalled.abort(new DeadlineExceededError(silence.name)));
        let given = 0;
        // `fetch` copies a buffer, and a whole file's copies would pile up; it sends a stream as it is.
        const stream = new ReadableStream({
          pull(to) {
            watchdog.kick();
            to.enqueue(body.subarray(given, (given += PIECE_BYTES)));
            if (given >= body.length) to.close();
          },
        });
        const init = {
          method: 'PUT',
          headers,
          body: stream,
          duplex: 'half',
          redirect: 'error',
          signal: AbortSignal.any([bound, stalled.signal]),
        } as const;
        try {
          const response = await fetch(url, init);
          await response.body?.cancel();
          if (!response.ok) throw new StoreStatusError(response.status);
        } finally {
          watchdog.dispose();
        }
      },
      signal,
    );
  };

  return {
    isValid: (target: Target | undefined): target is Target =>
      target !== undefined && Number(target.expiresAtMs) > storeNowMs() + TARGET_MARGIN_MS,
    async presign(asked: { partNumber: number; checksumSha256: Uint8Array }[], signal: AbortSignal) {
      const answer = await call('presign', signal, (options) =>
        client().presignOrvoBotAttachmentUploadParts({ uploadToken, parts: asked }, options),
      );
      for (const target of [answer.put, ...answer.parts.map((part) => part.target)])
        if (target) noteMade(target.expiresAtMs);
      return answer;
    },
    async put(body: Uint8Array, target: TargetSource, signal: AbortSignal): Promise<void> {
      const attempt = async () => {
        if (storeNowMs() >= Number(sessionExpiresAtMs))
          throw new StoreUploadFailure('put', 'session-expired');
        try {
          await putOnce(await target.get(), body, signal);
        } catch (error) {
          if (isTargetRefused(error)) target.forget();
          throw error;
        }
      };
      await puts.runWithRetry(attempt, signal).catch((error: unknown) => {
        throw failureAt('put', error);
      });
    },
    /** Gives the stored object's alias. */
    async complete(signal: AbortSignal): Promise<string> {
      const { alias } = await call('complete', signal, (options) =>
        client().completeOrvoBotAttachmentUpload({ uploadToken }, options),
      );
      if (alias === '') throw new StoreUploadFailure('complete', 'missing-alias');
      return alias;
    },
  };
}
