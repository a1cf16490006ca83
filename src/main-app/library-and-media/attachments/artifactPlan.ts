import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { parseRemotePath } from './reads/storePaths.ts';

const MOST_ARTIFACTS = 10;
const LARGEST_BYTES = 50 * 1024 * 1024;
const TOTAL_BYTES = 100 * 1024 * 1024;

export interface Artifact {
  path: string;
  sizeBytes: number;
}

export interface ArtifactPlan {
  planned: (Artifact & { boxPath: string })[];
  skipped: (Artifact & {
    reason: 'over-count-limit' | 'over-size-limit' | 'over-total-budget' | 'unsafe-path';
  })[];
}

const isPublishPreview = ({ path }: Artifact) => /(^|\/)publish-previews\//.test(path);

/** Which files of a cloud agent's run go to the box: those that its summary names, as far as the limits allow. */
export function planArtifactTransfer(run: {
  bcId: string;
  summary: string;
  artifacts: readonly Artifact[];
  includePublishPreviews: boolean;
}): ArtifactPlan {
  const { bcId, summary, artifacts, includePublishPreviews } = run;
  const previews = includePublishPreviews ? artifacts.filter(isPublishPreview) : [];
  const named = artifacts.filter(
    (artifact) => !isPublishPreview(artifact) && summary.includes(artifact.path),
  );
  const plan: ArtifactPlan = { planned: [], skipped: [] };
  let [count, totalBytes] = [0, 0];
  for (const artifact of [...previews, ...named]) {
    const { path, sizeBytes } = artifact;
    const isCounted = !isPublishPreview(artifact);
    const boxPath = parseAgentId(bcId) && parseRemotePath(`/cloud-agents/${bcId}/${path.replace(/^\//, '')}`);
    const skip = (reason: ArtifactPlan['skipped'][number]['reason']) =>
      plan.skipped.push({ ...artifact, reason });
    if (isCounted && count >= MOST_ARTIFACTS) skip('over-count-limit');
    else if (sizeBytes > LARGEST_BYTES) skip('over-size-limit');
    else if (totalBytes + sizeBytes > TOTAL_BYTES) skip('over-total-budget');
    else if (!boxPath) skip('unsafe-path');
    else {
      plan.planned.push({ ...artifact, boxPath });
      totalBytes += sizeBytes;
      if (isCounted) count += 1;
    }
  }
  return plan;
}
