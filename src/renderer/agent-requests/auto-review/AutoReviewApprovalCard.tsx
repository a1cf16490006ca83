import { type Approval, approvalOf } from '../../../card-formats/approval.ts';
import { approvalSummaryText, approvalTitle, readSummaryCopy } from '../../../card-formats/approvalCopy.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import {
  DRAFT_LABELS,
  TemplateApprovalCard,
  templateDraftOf,
} from '../../bots/templates/TemplateApprovalCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import './approval.css';
import { ApprovalSubject } from './ApprovalSubject.tsx';
import { MessageRuleNotices } from './MessageRuleNotices.tsx';
import { text } from './messages.ts';
import { OpenApproval } from './OpenApproval.tsx';
import { RuleTextNotice } from './RuleNotice.tsx';
import { autoReviewStatusLabel } from './statusLabels.ts';
import { useApprovalAnswer } from './useApprovalAnswer.ts';
import { useAskingBotName } from './useAskingBotName.ts';

interface ApprovalCardProps {
  entry: SendMessageEntry;
  isStacked?: boolean;
}

const OUTCOMES = { success: 'granted', danger: 'refused', muted: 'closed' } as const;

export function AutoReviewApprovalCard({ entry, isStacked }: ApprovalCardProps) {
  const approval = approvalOf(entry);
  if (!approval) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} subject={approval.summary} isBare={approval.status !== 'pending'}>
      <ApprovalFace {...{ entry, approval, isStacked }} />
    </RequestEntry>
  );
}

function ApprovalFace({ entry, approval, isStacked }: ApprovalCardProps & { approval: Approval }) {
  const texts = useTexts();
  const botName = useAskingBotName(entry);
  const answer = useApprovalAnswer(entry, approval, { isStacked });
  const settled = autoReviewStatusLabel(answer.status);
  const draft = templateDraftOf(approval);
  if (!settled && draft)
    return <TemplateApprovalCard entry={entry} requestId={approval.requestId} draft={draft} />;
  if (!settled) return <OpenApproval entryId={entry.id} {...{ approval, botName, answer, isStacked }} />;

  const outcome = OUTCOMES[settled.tone];
  // For a draft, the command is the proposed version without the user's edits, so it isn't shown.
  if (draft)
    return <SettledLine outcome={outcome} label={texts.say(DRAFT_LABELS[outcome] ?? settled.label)} />;

  const copy = readSummaryCopy(approval.summaryCopy);
  const detail =
    (copy?.kind === 'phone_call_context' ? copy.params.context : approval.command) ||
    approvalSummaryText(approval.summary ?? '', copy, texts) ||
    approvalTitle({ surface: approval.surface, copy, botName }, texts);
  return (
    <SettledLine outcome={outcome} label={texts.say(settled.label)} detail={detail}>
      <ApprovalSubject {...{ approval, botName }} />
      <MessageRuleNotices message={entry.message} />
      {answer.replacedRule && (
        <RuleTextNotice label={texts.say(text.replacedRule)}>
          {visibleLineOf(answer.replacedRule)}
        </RuleTextNotice>
      )}
    </SettledLine>
  );
}
