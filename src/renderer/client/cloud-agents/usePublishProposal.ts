import { useMemo, useSyncExternalStore } from 'react';
import type { PublishProposal, PublishProposals } from '../../../contracts/coordinator/cloudAgents.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';

/** An app as the library lists it. */
export interface AppRef {
  bcId: string;
  slug: string;
  apex?: string;
}

export interface ProposalMatch {
  latest?: PublishProposal | undefined;
  /** Waits for the user, and would change the app that is online. */
  openUpdate?: PublishProposal | undefined;
}

const concerns = ({ bcId, slug, apex }: AppRef, proposal: PublishProposal) =>
  proposal.bcId === bcId && proposal.slug === slug && (!apex || !proposal.apex || proposal.apex === apex);

const isOpenUpdate = ({ status, isUpdate }: PublishProposal) => status === 'pending' && isUpdate === true;

/** `held` is the proposal that the caller knows from elsewhere; it serves until the run's own list is there. */
export function matchProposal(
  app: AppRef,
  held: PublishProposal | undefined,
  list: PublishProposals | undefined,
): ProposalMatch {
  if (!list)
    return {
      latest: held && concerns(app, held) ? held : undefined,
      openUpdate: held && isOpenUpdate(held) ? held : undefined,
    };
  if (list.kind !== 'listed') return {};
  const { proposals } = list;
  return {
    latest: proposals.find((proposal) => concerns(app, proposal)),
    openUpdate:
      proposals.find((proposal) => concerns(app, proposal) && isOpenUpdate(proposal)) ??
      proposals.find((proposal) => proposal.id === held?.id && isOpenUpdate(proposal)),
  };
}

const never = () => () => {};

/** What a run proposes to publish. Nothing is read without an id. */
export function usePublishProposals(bcId: string | null): PublishProposals | undefined {
  const { publish } = useClient().cloudAgents;
  const cell = useMemo(() => (bcId ? publish.watch(bcId) : null), [publish, bcId]);
  return useSyncExternalStore(cell?.subscribe ?? never, () => cell && shownValue(cell.get())) ?? undefined;
}

export function usePublishProposal(app: AppRef, held?: PublishProposal): ProposalMatch {
  const list = usePublishProposals(app.bcId || null);
  return matchProposal(app, held, list);
}
