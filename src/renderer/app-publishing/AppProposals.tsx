import { usePublishProposals } from '../client/cloud-agents/usePublishProposal.ts';
import { PublishProposalCard } from './PublishProposalCard.tsx';

/** What a run proposes to publish, below the card that started it. A proposal that was replaced is no longer shown. */
export function AppProposals({ bcId }: { bcId: string }) {
  const list = usePublishProposals(bcId);
  if (list?.kind !== 'listed') return null;
  return list.proposals
    .filter(({ decidedVia }, index) => index === 0 || decidedVia !== 'superseded')
    .map((proposal) => <PublishProposalCard key={proposal.id} proposal={proposal} />);
}
