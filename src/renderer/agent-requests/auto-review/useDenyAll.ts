import { approvalOf } from '../../../card-formats/approval.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { templateDraftOf } from '../../bots/templates/TemplateApprovalCard.tsx';
import { answerEntry, requestContentOf } from '../../chat/answers/answerEntry.ts';
import { useAnswerCards } from '../../chat/answers/useAnswer.ts';
import { useEntriesWithLocalAnswer } from '../../chat/answers/useEntriesWithLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { approvalPlan } from './answerApproval.ts';

/** Refuses all waiting requests of a stack. They can't all be allowed at once: only what was on screen may be. */
export function useDenyAll(shown: SendMessageEntry, waiting: readonly SendMessageEntry[]) {
  const { source, autoReviewInstructions, localAnswers } = useClient();
  const cardOf = useAnswerCards(shown);
  useStore(localAnswers.revisions);
  const { agentId } = useTranscriptInteractions();
  const entryIds = waiting.map(({ id }) => id);
  const missed = useEntriesWithLocalAnswer('auto-review-group-note', { agentId, entryIds });

  const requests = waiting.flatMap((entry) => {
    const approval = approvalOf(entry);
    const card = cardOf(entry);
    // In a group chat, each Bot waits in a conversation of its own.
    const isAnsweredThere = structuralEquals(entry.targeted, shown.targeted);
    if (!approval || !card || !isAnsweredThere || templateDraftOf(approval)) return [];
    return localAnswers.get('answer-running', card.key)?.kind === 'sending'
      ? []
      : [{ entry, approval, card }];
  });

  async function deny({ approval, card }: (typeof requests)[number]) {
    localAnswers.clear('auto-review-group-note', card.key);
    const plan = approvalPlan({
      source,
      rules: autoReviewInstructions,
      requestId: approval.requestId,
      command: approval.command,
      leavesStalePending: true,
      onLanded() {},
      onRuleTrouble() {},
    });
    const outcome = await answerEntry(card, plan, { resolution: 'denied' });
    const isOver = !outcome || outcome.kind === 'landed' || outcome.kind === 'skipped';
    if (isOver || (outcome.kind === 'refused' && outcome.isStale) || !card.isSameAccount()) return;
    localAnswers.record('auto-review-group-note', card.key, 'not-denied');
  }
  return {
    count: requests.length,
    about: requests.map(({ entry }) => requestContentOf(entry)),
    /** Requests that a group's refusal didn't reach. Most of them are on other pages. */
    missedCount: requests.filter(({ entry }) => missed.has(entry.id)).length,
    denyAll: () => void Promise.all(requests.map(deny)),
  };
}
