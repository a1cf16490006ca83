import { useRef, useState } from 'react';
import type {
  AppVisibility,
  PublishDecision,
  PublishProposal,
} from '../../contracts/coordinator/cloudAgents.ts';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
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
  const [submission, setSubmission] = useState<Submission>({ kind: 'idle' });
  // Two presses can come before the first has rendered.
  const isRunning = useRef(false);
  const canAct = proposal.status === 'pending' && submission.kind !== 'submitting';

  async function decide(action: DecisionAction, send: () => Promise<PublishDecision>): Promise<void> {
    if (!canAct || isRunning.current) return;
    if (action === 'publish' && proposal.review?.state === 'running')
      return setSubmission({ kind: 'failed', note: texts.say(text.reviewRuns) });
    isRunning.current = true;
    setSubmission({ kind: 'submitting', action });
    try {
      const answer = await send();
      setSubmission(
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
      setSubmission({ kind: 'failed', note: texts.say(text.actionFailed) });
    } finally {
      isRunning.current = false;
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
