import { open } from 'node:fs/promises';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { onAbort } from '../../../../foundation/timing/abort.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';
import {
  type CommitScope,
  type PreparedUpload,
  scopeKeyOf,
  type StoreAttachmentUploader,
  type UploadOutcome,
  type UploadRequest,
} from './storeUploader.ts';

/** Well within the life of the backend's upload session. */
const KEPT_MS = 10 * 60_000;

type Taker = Pick<UploadRequest, 'signal' | 'onProgress'> & { sizeBytes: number };

/**
 * Uploads staged files while the user is still writing. Only `take` completes one, so the store never gets a file
 * that wasn't sent.
 */
export interface Preuploads {
  start(scope: CommitScope, path: string, filename: string): void;
  /** Null when there is none for this file, or none that came through. */
  take(scope: CommitScope, path: string, taker: Taker): Promise<UploadOutcome | null>;
  /** Keeps it from expiring while a commit works its way towards it. */
  hold(path: string): Handle;
  release(path: string): void;
  releaseAll(): void;
}

interface Preupload {
  scopeKey: string;
  abort: AbortController;
  progress: { fraction: number; tell?: Taker['onProgress'] };
  ready: Promise<{ sizeBytes: number; prepared: PreparedUpload } | null>;
  expiry: Handle;
}

export function createPreuploads(deps: {
  uploader: StoreAttachmentUploader;
  clock: Clock;
  reportFailure(leg: string, error: unknown): void;
}): Preuploads {
  const { uploader, clock, reportFailure } = deps;
  const lifetimes = createKeyedTtlPolicy({ name: 'store-attachment-preupload', ttlMs: KEPT_MS, clock });
  const preuploads = new Map<string, Preupload>();

  const remove = (path: string) => {
    const preupload = preuploads.get(path);
    preuploads.delete(path);
    preupload?.expiry.dispose();
    return preupload;
  };
  const release = (path: string) => {
    const preupload = remove(path);
    if (preupload) abandon(preupload);
  };
  const abandon = ({ abort, ready }: Preupload) => {
    abort.abort();
    void ready.then((done) => done?.prepared.complete());
  };
  const prepare = async (path: string, request: Omit<UploadRequest, 'handle' | 'sizeBytes'>) => {
    try {
      await using handle = await open(path);
      const { size: sizeBytes } = await handle.stat();
      const prepared = await uploader.prepare({ ...request, handle, sizeBytes });
      // What went wrong a while ago may work by the time of the send.
      return prepared.kind === 'prepared' ? { sizeBytes, prepared } : null;
    } catch (error) {
      reportFailure('store-preupload', error);
      return null;
    }
  };

  return {
    start(scope, path, filename) {
      const scopeKey = scopeKeyOf(scope);
      if (preuploads.get(path)?.scopeKey === scopeKey) return;
      release(path);
      const abort = new AbortController();
      const progress: Preupload['progress'] = { fraction: 0 };
      const onProgress = (fraction: number) => {
        progress.fraction = fraction;
        progress.tell?.(fraction);
      };
      const ready = prepare(path, { ...scope, filename, signal: abort.signal, onProgress });
      preuploads.set(path, {
        scopeKey,
        abort,
        progress,
        ready,
        expiry: lifetimes.arm(path, () => release(path)),
      });
    },
    async take(scope, path, { sizeBytes, signal, onProgress }) {
      const preupload = remove(path);
      if (!preupload) return null;
      const cancellation = onAbort(signal, () => preupload.abort.abort());
      try {
        if (preupload.scopeKey === scopeKeyOf(scope)) {
          preupload.progress.tell = onProgress;
          onProgress(preupload.progress.fraction);
          const done = await preupload.ready;
          if (done?.sizeBytes === sizeBytes) {
            const outcome = await done.prepared.complete();
            // Null makes the caller upload a refused file anew: its session may have expired while this computer slept.
            return outcome.kind === 'refused' ? null : outcome;
          }
        }
        abandon(preupload);
        return null;
      } finally {
        cancellation.dispose();
      }
    },
    hold(path) {
      const preupload = preuploads.get(path);
      preupload?.expiry.dispose();
      return {
        dispose() {
          if (preupload && preuploads.get(path) === preupload)
            preupload.expiry = lifetimes.arm(path, () => release(path));
        },
      };
    },
    release,
    releaseAll: () => [...preuploads.keys()].forEach(release),
  };
}
