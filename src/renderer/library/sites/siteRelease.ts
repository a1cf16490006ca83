import type { PublishDecision, PublishProposal } from '../../../contracts/coordinator/cloudAgents.ts';
import { type ProposalMatch, usePublishProposal } from '../../client/cloud-agents/usePublishProposal.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import type { LibraryApp } from './libraryApps.ts';

export type SitePhase = 'live' | 'changes' | 'publishing' | 'failed' | 'unpublished';

export interface SiteRelease {
  proposal: PublishProposal;
  /** What waits to be published. */
  update: PublishProposal | null;
  phase: SitePhase;
  url: string;
  /** Whether this user may take the site offline now. */
  canManage: boolean;
  unpublishApp(): Promise<PublishDecision>;
}

function sitePhaseOf(held: PublishProposal, { latest = held, openUpdate }: ProposalMatch): SitePhase {
  const { step, unpublished } = latest.publish ?? {};
  if (unpublished) return 'unpublished';
  if (latest.status === 'confirming') return 'publishing';
  if (step === 'failed') return 'failed';
  if (step !== undefined && step !== 'ready' && step !== 'unknown') return 'publishing';
  return openUpdate ? 'changes' : 'live';
}

/** The online state of an app. */
export function useSiteRelease({ bcId, proposal: held, url }: LibraryApp, agent: AgentRow): SiteRelease {
  const { publish } = useClient().cloudAgents;
  const { slug, apex } = held;
  const match = usePublishProposal({ bcId, slug, ...(apex && { apex }) }, held);
  const proposal = match.latest ?? held;
  const phase = sitePhaseOf(held, match);
  return {
    proposal,
    update: match.openUpdate ?? null,
    phase,
    url: proposal.url ?? url,
    canManage:
      agent.viewerIsOwner !== false &&
      proposal.publish?.step === 'ready' &&
      (phase === 'live' || phase === 'changes'),
    unpublishApp: () => publish.unpublish(bcId, slug),
  };
}
