import type { Approval } from '../../../card-formats/approval.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { useCardAlwaysAllow } from '../../chat/answers/useCardAlwaysAllow.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { type ApprovalWish, approvalPlan } from './answerApproval.ts';
import { text } from './messages.ts';

export type ApprovalAnswer = ReturnType<typeof useApprovalAnswer>;

export function useApprovalAnswer(entry: SendMessageEntry, approval: Approval, { isStacked = false } = {}) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { source, autoReviewInstructions } = useClient();
  const { agentId } = useTranscriptInteractions();
  const alwaysAllow = useCardAlwaysAllow({ agentId, entryId: entry.id });
  const replaced = useLocalAnswer('allow-rule-replaced', agentId, entry.id);
  const groupNote = useLocalAnswer('auto-review-group-note', agentId, entry.id);
  const plan = approvalPlan({
    source,
    rules: autoReviewInstructions,
    requestId: approval.requestId,
    command: approval.command,
    leavesStalePending: isStacked,
    onLanded(replacedRule) {
      alwaysAllow.forgetAlwaysAllow();
      if (replacedRule !== undefined) replaced.record(replacedRule);
    },
    onRuleTrouble: (trouble) => showToast({ kind: 'error', text: say(text[trouble]) }),
  });
  const answer = useAnswer(entry, plan);
  const status = approval.status === 'pending' ? (answer.sent ?? 'pending') : approval.status;
  return {
    ...answer,
    ...alwaysAllow,
    status,
    replacedRule: replaced.value,
    answer(wish: ApprovalWish) {
      groupNote.clear();
      return answer.answer(wish);
    },
  };
}
