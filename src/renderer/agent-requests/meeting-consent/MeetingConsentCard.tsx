import { type Approval, approvalOf } from '../../../card-formats/approval.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { AnswerButton, RequestCard } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import '../auto-review/approval.css';
import { statusLabelsOf } from '../auto-review/statusLabels.ts';
import { useApprovalAnswer } from '../auto-review/useApprovalAnswer.ts';
import { useAskingBotName } from '../auto-review/useAskingBotName.ts';
import { text } from './messages.ts';

const statusLabel = statusLabelsOf({
  approved: text.acknowledged,
  always: text.acknowledged,
  denied: text.rejected,
});

export function MeetingConsentEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const approval = approvalOf(entry);
  if (!approval) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry}>
      <MeetingConsentCard {...{ entry, approval }} />
    </RequestEntry>
  );
}

function MeetingConsentCard({ entry, approval }: { entry: SendMessageEntry; approval: Approval }) {
  const say = useTranslate();
  const botName = useAskingBotName(entry);
  const answer = useApprovalAnswer(entry, approval);
  const title = say(text.title, { botName });
  const settled = statusLabel(answer.status);
  if (settled) {
    const icon = (
      <Icon
        name="video-camera"
        size="sm"
        className="tamb-approval__tone"
        data-tone={settled.tone}
        aria-hidden
      />
    );
    return <SourceCard name={title} icon={icon} label={say(text.meetings)} status={say(settled.label)} />;
  }
  const actions = (
    <>
      <AnswerButton
        answer={answer}
        choice="allow"
        variant="primary"
        runningLabel={say(text.acknowledging)}
        onAnswer={() => void answer.answer({ resolution: 'approved' })}
      >
        {say(text.acknowledge)}
      </AnswerButton>
      <AnswerButton
        answer={answer}
        choice="deny"
        variant="ghost"
        runningLabel={say(text.rejecting)}
        onAnswer={() => void answer.answer({ resolution: 'denied' })}
      >
        {say(text.reject)}
      </AnswerButton>
    </>
  );
  return (
    <RequestCard icon="video-camera" title={title} answer={answer} actions={actions}>
      <p className="tamb-approval__prose">{say(text.notice, { botName })}</p>
    </RequestCard>
  );
}
