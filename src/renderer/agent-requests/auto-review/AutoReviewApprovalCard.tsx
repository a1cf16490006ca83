import { type Approval, approvalOf } from '../../../card-formats/approval.ts';
import { approvalSummaryText, approvalTitle, readSummaryCopy } from '../../../card-formats/approvalCopy.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { parseBotTemplateRecord } from '../../../foundation/model/bots/botTemplate.ts';
import { TemplateApprovalCard } from '../../bots/templates/TemplateApprovalCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import './approval.css';
import { ApprovalSubject } from './ApprovalSubject.tsx';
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
    <RequestEntry entry={entry} subject={approval.summary}>
      <ApprovalFace {...{ entry, approval, isStacked }} />
    </RequestEntry>
  );
}

function ApprovalFace({ entry, approval, isStacked }: ApprovalCardProps & { approval: Approval }) {
  const texts = useTexts();
  const botName = useAskingBotName(entry);
  const answer = useApprovalAnswer(entry, approval, { isStacked });
  const settled = autoReviewStatusLabel(answer.status);
  // What would run in a shell is shown as it stands, whatever it looks like.
  const draft = approval.surface === 'shell' ? null : parseBotTemplateRecord(approval.command);
  if (!settled && draft)
    return <TemplateApprovalCard entryId={entry.id} requestId={approval.requestId} draft={draft} />;
  if (!settled) return <OpenApproval entryId={entry.id} {...{ approval, botName, answer }} />;

  const copy = readSummaryCopy(approval.summaryCopy);
  const detail =
    draft?.name ||
    (copy?.kind === 'phone_call_context' ? copy.params.context : approval.command) ||
    approvalSummaryText(approval.summary ?? '', copy, texts) ||
    approvalTitle({ surface: approval.surface, copy, botName }, texts);
  return (
    <SettledLine outcome={OUTCOMES[settled.tone]} label={texts.say(settled.label)} detail={detail}>
      <ApprovalSubject {...{ approval, botName }} />
      {answer.replacedRule && (
        <RuleTextNotice label={texts.say(text.replacedRule)}>
          {visibleLineOf(answer.replacedRule)}
        </RuleTextNotice>
      )}
    </SettledLine>
  );
}
