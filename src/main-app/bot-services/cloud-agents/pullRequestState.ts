import type { CloudAgentInfo, PullRequestState } from '../../../contracts/coordinator/cloudAgents.ts';
import { type KestruneClient, RUN_CALL_OPTIONS } from './kestruneClient.ts';
import { failedPart, livePrStateOf, mergeableStateOf } from './runVocabulary.ts';

type PullRequest = Pick<CloudAgentInfo, 'prState' | 'prStateSource' | 'mergeableState'>;

export const rememberedPullRequest = (
  stored: PullRequestState,
  prStateSource: PullRequest['prStateSource'],
): PullRequest => ({ prState: stored, mergeableState: 'unknown', prStateSource });

/** The state of the run's pull request. If it can't be read, the one that the run itself remembers. */
export async function readPullRequestState(
  client: KestruneClient,
  { prUrl, stored }: { prUrl: string; stored: PullRequestState },
): Promise<PullRequest> {
  if (prUrl === '' || stored === 'merged') return rememberedPullRequest(stored, { kind: 'stored' });
  try {
    const reply = await client.getPullRequestMergeStatus({ prUrl }, RUN_CALL_OPTIONS);
    const prState = livePrStateOf(reply);
    return prState
      ? { prState, prStateSource: { kind: 'live' }, mergeableState: mergeableStateOf(reply.mergeableState) }
      : rememberedPullRequest(stored, { kind: 'failed', reason: 'internal' });
  } catch (error) {
    return rememberedPullRequest(stored, failedPart(error));
  }
}
