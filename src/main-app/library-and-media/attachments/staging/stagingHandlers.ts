import type { MainEdgeHandlers } from '../../../hostArea.ts';
import type { EdgeSenderFacts } from '../../../main-edge/callerFacts.ts';
import type { BoundMediaGate } from '../../served-media/accountMediaGate.ts';
import type { StagedImagePrecaption } from '../../renditions/precaption.ts';
import type { AttachmentCommitter } from '../uploads/committer.ts';
import type { Preuploads } from '../uploads/preuploads.ts';
import type { StagingFolder } from './stagingFolder.ts';

export function stagingHandlers(deps: {
  staging: StagingFolder;
  committer: AttachmentCommitter;
  preuploads: Pick<Preuploads, 'release'>;
  precaption: StagedImagePrecaption;
  gate: Pick<BoundMediaGate, 'admits' | 'slot'>;
}) {
  const { staging, committer, preuploads, precaption, gate } = deps;
  /** During a change of account, files of the old account would go to the new one. */
  const mayUpload = ({ shownAccount }: Pick<EdgeSenderFacts, 'shownAccount'>) =>
    gate.admits(shownAccount ?? gate.slot());
  return {
    stageAttachmentBytes: ({ filename, bytes }) => staging.stageBytes(filename, bytes),
    extendStagedAttachment: ({ path, bytes }) => staging.extend(path, bytes),
    stageAttachmentPath: ({ filename, sourcePath }) => staging.stageFromPath(filename, sourcePath),
    async discardStagedAttachment({ path }) {
      precaption.cancel(path);
      committer.forget(path);
      await staging.discard(path);
    },
    async preuploadStagedAttachment(request, caller) {
      if (mayUpload(caller)) committer.preuploadStaged(request);
    },
    releaseStagedAttachmentPreupload: async ({ path }) => preuploads.release(path),
    async precaptionStagedAttachment(request, caller) {
      if (mayUpload(caller)) precaption.schedule(request);
    },
    commitStagedAttachments: async (request, caller) =>
      mayUpload(caller) ? committer.commitStaged(request) : null,
    cancelAttachmentCommit: async ({ progressKey }) => committer.cancel(progressKey),
  } satisfies Partial<MainEdgeHandlers>;
}
