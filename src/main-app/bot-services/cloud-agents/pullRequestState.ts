import type { CloudAgentInfo, PullRequestState } from '../../../contracts/coordinator/cloudAgents.ts';
import { type KestruneClient, RUN_CALL } from './kestruneClient.ts';
import { failedPart, livePrStateOf, mergeableStateOf } from './runVocabulary.ts';

/** How the run's pull request stands. Where that can't be read, it is what the run itself remembers. */
export async function readPullRequestState(
  client: KestruneClient,
  { prUrl, stored }: { prUrl: string; stored: PullRequestState },
): Promise<Pick<CloudAgentInfo, 'prState' | 'prStateSource' | 'mergeableState'>> {
  const remembered = { prState: stored, mergeableState: 'unknown' } as const;
  if (prUrl === '' || stored === 'merged') return { ...remembered, prStateSource: { kind: 'stored' } };
  try {
    const reply = await client.getPullRequestMergeStatus({ prUrl }, RUN_CALL);
    const prState = livePrStateOf(reply);
    return prState
      ? { prState, prStateSource: { kind: 'live' }, mergeableState: mergeableStateOf(reply.mergeableState) }
      : { ...remembered, prStateSource: { kind: 'failed', reason: 'internal' } };
  } catch (error) {
    return { ...remembered, prStateSource: failedPart(error) };
  }
}
