import { open } from 'node:fs/promises';
import { ATTACHMENT_MISSING, ATTACHMENT_UPLOAD_FAILED } from '../../../../contracts/host/attachments.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import type { StagedImagePrecaption } from '../../renditions/precaption.ts';
import { isValidFileName } from '../staging/stagingFolder.ts';
import {
  type CommitDeps,
  type CommittedRecords,
  commitOneAttachment,
  type FileCommit,
  StoreMiss,
} from './commitOne.ts';
import { scopeKeyOf } from './storeUploader.ts';

const BOX_BUDGET_MS = 120_000;

export interface CommitterDeps extends CommitDeps {
  precaption: Pick<StagedImagePrecaption, 'commit'>;
  localStagedPath(path: string): string | null;
  onCommitProgress(progress: { progressKey: string; fraction: number }): void;
  reportFailure(leg: string, error: unknown): void;
}

/** Brings staged files to where their Bot can read them. */
export interface AttachmentCommitter {
  /** Null when a later attempt may work; a refusal is thrown. */
  commitStaged(request: ArgsOf<'commitStagedAttachments'>): Promise<string[] | null>;
  preuploadStaged(request: ArgsOf<'preuploadStagedAttachment'>): void;
  cancel(progressKey: string): void;
  isBusy(): boolean;
  /** The staged file is gone. */
  forget(path: string): void;
  /** For a change of account: nothing goes on, and no alias is used again. */
  reset(): void;
}

export function createAttachmentCommitter(deps: CommitterDeps): AttachmentCommitter {
  const { preuploads, precaption, localStagedPath, onCommitProgress, onEdgeFailure, reportFailure } = deps;
  const committed: CommittedRecords = new Map();
  /** The commits under way, with their progress keys. */
  const running = new Map<AbortController, string | undefined>();
  const isSound = (path: string, filename: string) =>
    localStagedPath(path) !== null && isValidFileName(filename);

  const commitFile = async (file: Omit<FileCommit, 'handle' | 'sizeBytes'>) => {
    if (!isSound(file.path, file.filename)) return null;
    precaption.commit(file.path);
    try {
      await using handle = await open(file.path);
      const { size: sizeBytes } = await handle.stat();
      return sizeBytes === 0
        ? null
        : await commitOneAttachment({ ...file, handle, sizeBytes }, committed, deps);
    } catch (error) {
      if (file.signal.aborted) return null;
      if (error instanceof EdgeCallFailure) throw error;
      reportFailure('commit', error);
      // A staged file that is gone won't be back for the next attempt.
      if (isMissingPathError(error))
        throw new EdgeCallFailure({ code: ATTACHMENT_MISSING, detail: 'staged-file-missing' });
      if (error instanceof StoreMiss && !error.isTransport) throw uploadFailed(error.errorClass);
      return null;
    }
  };

  return {
    async commitStaged({ agentId, sessionId, paths, filenames, storeRouted = false, progressKey }) {
      const abort = new AbortController();
      const boxBudget = { remainingMs: BOX_BUDGET_MS };
      const shared = {
        agentId,
        sessionId: sessionId || undefined,
        storeRouted,
        boxBudget,
        signal: abort.signal,
      };
      const holds = paths.map(preuploads.hold);
      running.set(abort, progressKey);
      let told = -1;
      // A file that starts over on another way doesn't set the progress back.
      const tell = (filesDone: number) => {
        if (progressKey === undefined || filesDone <= told) return;
        told = filesDone;
        onCommitProgress({ progressKey, fraction: filesDone / paths.length });
      };
      try {
        const references: string[] = [];
        for (const [index, path] of paths.entries()) {
          tell(index);
          const onProgress = (fraction: number) => tell(index + fraction);
          const reference = await commitFile({
            ...shared,
            path,
            filename: filenames[index] ?? '',
            onProgress,
          });
          if (reference === null) return null;
          references.push(reference);
          tell(index + 1);
        }
        for (const path of paths) {
          const record = committed.get(path);
          if (record) record.isUnsent = false;
        }
        return references;
      } finally {
        running.delete(abort);
        for (const hold of holds) hold.dispose();
      }
    },
    preuploadStaged({ agentId, sessionId, path, filename }) {
      const scope = { agentId, sessionId: sessionId || undefined };
      if (isSound(path, filename) && committed.get(path)?.scopeKey !== scopeKeyOf(scope))
        preuploads.start(scope, path, filename);
    },
    cancel(progressKey) {
      for (const [abort, key] of running) if (key === progressKey) abort.abort();
    },
    isBusy: () => running.size > 0,
    forget(path) {
      // The store has counted a file that nobody sent.
      if (committed.get(path)?.isUnsent) onEdgeFailure('store-preupload', 'unsent-commit');
      committed.delete(path);
      preuploads.release(path);
    },
    reset() {
      for (const abort of running.keys()) abort.abort();
      preuploads.releaseAll();
      committed.clear();
    },
  };
}

const uploadFailed = (detail: string) => new EdgeCallFailure({ code: ATTACHMENT_UPLOAD_FAILED, detail });
