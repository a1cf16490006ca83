import { Code } from '@connectrpc/connect';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { planArtifactTransfer } from '../../library-and-media/attachments/artifactPlan.ts';
import { type KestruneClient, RUN_CALL_OPTIONS } from './kestruneClient.ts';
import { failedPart } from './runVocabulary.ts';

/** What a run leaves behind, where the box puts its copies. */
export async function listArtifacts(
  client: KestruneClient,
  bcId: string,
): Promise<CloudAgentInfo['artifacts']> {
  let summary: string;
  try {
    ({ summary } = await client.getTurnSummaryKestrune({ bcId }, RUN_CALL_OPTIONS));
  } catch (error) {
    return failedPart(error);
  }
  if (summary === '') return { kind: 'skipped' };
  try {
    const { artifacts } = await client.listKestruneArtifacts({ bcId }, RUN_CALL_OPTIONS);
    const { planned } = planArtifactTransfer({
      bcId,
      summary,
      artifacts: artifacts.map(({ absolutePath, sizeBytes }) => ({
        path: absolutePath,
        sizeBytes: Number(sizeBytes),
      })),
      includePublishPreviews: true,
    });
    return { kind: 'listed', files: planned };
  } catch (error) {
    // A run whose machine is gone has no list any more.
    return isConnectError(error, Code.NotFound, Code.FailedPrecondition, Code.Unimplemented)
      ? { kind: 'unavailable' }
      : failedPart(error);
  }
}
