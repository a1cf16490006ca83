import type { FileHandle } from 'node:fs/promises';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import {
  OrvoBotAttachmentUploadMode as Mode,
  OrvoBotAttachmentUploadRefusal as Refusal,
} from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { putInParts, putWhole } from './putBodies.ts';
import {
  failureAt,
  isSignInFailure,
  isTransportFailure,
  refusalClassOf,
  StoreUploadFailure,
  type UploadStage,
} from './uploadFailure.ts';
import { openUploadSession, UPLOAD_CALL_TIMEOUT_MS, type UploadSessionDeps } from './uploadSession.ts';

/** The Bot and conversation that a file goes to. */
export interface CommitScope {
  agentId: string;
  sessionId?: string | undefined;
}

export const scopeKeyOf = ({ agentId, sessionId = '' }: CommitScope): string => `${agentId}/${sessionId}`;

export interface UploadRequest extends CommitScope {
  filename: string;
  /** The open file, needed until `prepare` has answered. */
  handle: FileHandle;
  sizeBytes: number;
  signal: AbortSignal;
  onProgress(fraction: number): void;
}

export interface Transfer {
  path: 'single-put' | 'multipart';
  partCount: number;
  beginMs: number;
  readMs: number;
  putMs: number;
  completeMs?: number;
}

export type UploadOutcome = { transfer?: Transfer } & (
  | { kind: 'store'; alias: string }
  | { kind: 'store-full' }
  | { kind: 'box' }
  | { kind: 'refused'; errorClass: string }
  | { kind: 'failed'; errorClass: string; isTransport: boolean }
);

/** All bytes are up, and the store doesn't count them as a file yet. With its signal aborted, `complete` drops them. */
export interface PreparedUpload {
  kind: 'prepared';
  complete(): Promise<UploadOutcome>;
}

/** Never throws. */
export interface StoreAttachmentUploader {
  prepare(request: UploadRequest): Promise<PreparedUpload | UploadOutcome>;
  upload(request: UploadRequest): Promise<UploadOutcome>;
}

export function createStoreAttachmentUploader(
  deps: UploadSessionDeps & { onFailure(stage: UploadStage, errorClass: string): void },
): StoreAttachmentUploader {
  const { client, clock, onFailure } = deps;
  const timeoutMs = UPLOAD_CALL_TIMEOUT_MS;

  const prepare: StoreAttachmentUploader['prepare'] = async (request) => {
    const { agentId, sessionId, filename: fileName, sizeBytes, signal } = request;
    let uploadToken = '';
    let transfer: Transfer | undefined;
    let lapStartMs = clock.monotonicNow();
    const lap = () => {
      const startMs = lapStartMs;
      lapStartMs = clock.monotonicNow();
      return lapStartMs - startMs;
    };

    const fail = async (error: unknown): Promise<UploadOutcome> => {
      const failure = failureAt('begin', error);
      const { stage, errorClass } = failure;
      if (!signal.aborted) onFailure(stage, errorClass);
      if (uploadToken)
        await client()
          .abortOrvoBotAttachmentUpload({ uploadToken }, { timeoutMs })
          .catch((unaborted: unknown) => onFailure('abort', failureAt('abort', unaborted).errorClass));
      if (failure.isAgentFull) return { kind: 'store-full' };
      if (failure.isRefusal) return { kind: 'refused', errorClass };
      const isTransport = isTransportFailure(failure) || isSignInFailure(failure);
      return {
        kind: 'failed',
        errorClass: `${stage}-${errorClass}`,
        isTransport,
        ...withoutAbsent({ transfer }),
      };
    };

    try {
      const file = { agentId, ...withoutAbsent({ sessionId }), fileName, sizeBytes: BigInt(sizeBytes) };
      const begun = await client().beginOrvoBotAttachmentUpload(
        { ...file, supportsStoreAttachmentRefs: true, supportsMultipart: true },
        { signal, timeoutMs },
      );
      uploadToken = begun.uploadToken;
      if (begun.mode === Mode.USE_BOX) return { kind: 'box' };
      if (begun.mode === Mode.REFUSED) throw new StoreUploadFailure('begin', refusalClassOf(begun.refusal));
      const isMultipart = begun.mode === Mode.MULTIPART;
      if (!isMultipart && begun.mode !== Mode.SINGLE_PUT)
        throw new StoreUploadFailure('begin', 'unknown-mode');

      const measured: Transfer = {
        path: isMultipart ? 'multipart' : 'single-put',
        partCount: isMultipart ? begun.partCount : 1,
        beginMs: lap(),
        readMs: 0,
        putMs: 0,
      };
      transfer = measured;
      const session = openUploadSession(begun, deps);
      const body = { ...request, session, onRead: () => (measured.readMs = lap()) };
      await (isMultipart ? putInParts : putWhole)(begun, body).finally(() => (measured.putMs = lap()));
      return {
        kind: 'prepared',
        complete() {
          lap();
          return session
            .complete(signal)
            .finally(() => (measured.completeMs = lap()))
            .then((alias): UploadOutcome => ({ kind: 'store', alias, transfer: measured }), fail);
        },
      };
    } catch (error) {
      return fail(error);
    }
  };

  return {
    prepare,
    async upload(request) {
      const attempt = async () => {
        const prepared = await prepare(request);
        return prepared.kind === 'prepared' ? prepared.complete() : prepared;
      };
      const outcome = await attempt();
      // The computer has slept in the middle of it.
      return hasExpired(outcome) && !request.signal.aborted ? attempt() : outcome;
    },
  };
}

const hasExpired = (outcome: UploadOutcome) =>
  'errorClass' in outcome &&
  [refusalClassOf(Refusal.EXPIRED), 'put-session-expired'].includes(outcome.errorClass);
