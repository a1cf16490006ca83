import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import { attachmentLimitsFor } from '../../../foundation/model/files/attachmentLimits.ts';
import { texts } from '../messages/activeCatalog.ts';
import { planStagedUploads } from './stagingPlan.ts';
import { fileNameOf, type Landing, stageUploads, type UploadBatch } from './stageUploads.ts';
import { overflowNoticeText } from './uploadNotice.ts';

interface TurnBatch extends Pick<UploadBatch, 'files' | 'stage' | 'onLanded'> {
  /** What the turn holds already. */
  staged: readonly { name: string; size: number }[];
  /** Files of earlier batches that are still on their way: they take up room as well. Kept by the turn. */
  arriving: Set<File>;
  /** Whether the files go to the store, as for a Bot on the server. A Bot's computer takes less. */
  storeUploads: boolean;
}

const candidateOf = (file: File) => ({ file, name: fileNameOf(file), sizeBytes: file.size });

/** Stages as many of the files as one turn may hold. Resolves with a notice about the others. */
export async function stageIntoTurn({
  files,
  staged,
  arriving,
  storeUploads,
  stage,
  onLanded,
}: TurnBatch): Promise<string | null> {
  const landed = staged.map(({ name, size }) => ({ name, sizeBytes: size }));
  const plan = planStagedUploads({
    candidates: files.map(candidateOf),
    staged: [...landed, ...[...arriving].map(candidateOf)],
    storeUploads,
  });
  const { notice } = await stageUploads({
    files: plan.accepted.map(({ file }) => file),
    stage(name, file) {
      arriving.add(file);
      // The file leaves `arriving` just before it lands, so it is never counted twice.
      return stage(name, file).finally(() => arriving.delete(file));
    },
    onLanded,
    limits: attachmentLimitsFor(storeUploads),
  });
  return joinPhrasePieces(texts.get().locale, [overflowNoticeText(plan), notice]) || null;
}

/** Where a file belongs among those that have landed, so that they keep the order in which they were given. */
export function insertionIndexOf(
  all: readonly { path: string }[],
  { landedMatesDroppedAfter }: Landing,
): number {
  const before = all.findIndex(({ path }) => landedMatesDroppedAfter.includes(path));
  return before < 0 ? all.length : before;
}
