import type {
  AppVisibility,
  PublishDecision,
  PublishProposal,
} from '../../contracts/coordinator/cloudAgents.ts';
import { useLastingCell } from '../client/actions/useLastingCell.ts';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { refusalTextOf } from './publishStatus.ts';

export type DecisionAction = 'publish' | 'dismiss';
export type Submission =
  | { kind: 'idle' }
  | { kind: 'submitting'; action: DecisionAction }
  /** `refusedName`: the note is about this very name. */
  | { kind: 'failed'; note: string; refusedName?: string };

/** What the user has changed before publishing. */
export interface ProposalEdits {
  slug: string;
  visibility: AppVisibility;
}

/** An app that is online keeps its name and its users. */
export const isLocked = ({ isUpdate }: PublishProposal): boolean => isUpdate === true;

/** Only what was really changed is sent, so that nobody publishes more openly than they saw. */
export function changesOf(
  proposal: PublishProposal,
  { slug, visibility }: ProposalEdits,
): { slug: string; visibility?: AppVisibility } {
  if (isLocked(proposal)) return { slug: '' };
  const named = slug.trim();
  return {
    slug: named === proposal.slug ? '' : named,
    ...(visibility !== proposal.visibility && { visibility }),
  };
}

/** Publishes or dismisses a proposal, once at a time. However the call ends, the card can be used again. */
export function useDecision(proposal: PublishProposal, edits: ProposalEdits) {
  const texts = useTexts();
  const { publish } = useClient().cloudAgents;
  const state = useLastingCell<Submission>(`publish-decision:${proposal.bcId}:${proposal.id}`, {
    kind: 'idle',
  });
  const submission = useStore(state);
  const canAct = proposal.status === 'pending' && submission.kind !== 'submitting';

  async function decide(action: DecisionAction, send: () => Promise<PublishDecision>): Promise<void> {
    // Two presses can come before the first has rendered.
    if (!canAct || state.get().kind === 'submitting') return;
    if (action === 'publish' && proposal.review?.state === 'running')
      return state.set({ kind: 'failed', note: texts.say(text.reviewRuns) });
    state.set({ kind: 'submitting', action });
    try {
      const answer = await send();
      state.set(
        answer.kind === 'refused'
          ? {
              kind: 'failed',
              note: refusalTextOf(answer, texts),
              ...(answer.reason === 'invalid_slug' && { refusedName: edits.slug }),
            }
          : { kind: 'idle' },
      );
    } catch (error) {
      captureError(error, { area: 'app-publishing' });
      state.set({ kind: 'failed', note: texts.say(text.actionFailed) });
    }
  }
  const ref = { bcId: proposal.bcId, proposalId: proposal.id };
  return {
    submission,
    canAct,
    publish: () => void decide('publish', () => publish.confirm(ref, changesOf(proposal, edits))),
    dismiss: () => void decide('dismiss', () => publish.dismiss(ref)),
  };
}
