import { AnswerNote, RequestText } from '../../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { draftModeOf } from '../../../client/entries/draftEntry.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../../platform/ui-kit/choices/Checkbox.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { MessageRuleNotices } from '../../auto-review/MessageRuleNotices.tsx';
import { DraftBodyEditor } from '../DraftBodyEditor.tsx';
import { DraftCard, DraftOutcome } from '../DraftCard.tsx';
import type { DraftCardOf } from '../DraftEntry.tsx';
import { useDraftSendFlight } from '../draftSendFlight.ts';
import { useDraftBody } from '../useDraftBody.ts';
import { MEETING_CHAT_MAX_LENGTH, meetingChatSendOf } from './meetingChatSend.ts';
import { text } from './messages.ts';

const errors = new Map([['refused', text.refused]]);

export function MeetingChatDraftCard({ entry, posted }: DraftCardOf<'meeting-chat-draft'>) {
  const say = useTranslate();
  const flight = useDraftSendFlight(entry);
  const { edited, revision } = useDraftBody(entry, flight);
  const { draft, isMeetingInternal } = posted;
  const { privateTo, recipientName, meetingTitle } = draft;
  const connector = { name: say(text.connector), interrupted: text.interrupted, errors };

  const privately = recipientName
    ? say(text.privateToName, { recipientName })
    : say(text.privateToParticipant, {
        privateTo: typeof privateTo === 'string' ? privateTo : JSON.stringify(privateTo ?? ''),
      });
  const audience = [
    meetingTitle,
    isMeetingInternal && say(text.internal),
    privateTo == null ? say(text.toEveryone) : privately,
  ]
    .filter(Boolean)
    .join(' · ');
  const notices = <MessageRuleNotices message={entry.message} />;
  if (draftModeOf(entry) === 'settled')
    return (
      <DraftOutcome
        entry={entry}
        connector={connector}
        detail={audience}
        fields={notices}
        body={draft.body}
      />
    );

  const body = edited.body ?? draft.body;
  const send = meetingChatSendOf(posted, edited);
  const excess = body.length - MEETING_CHAT_MAX_LENGTH;
  const markInternal = !isMeetingInternal && privateTo == null && (
    <label className="tamb-draft__line">
      <Checkbox
        checked={edited.marksInternal ?? false}
        disabled={!flight.canAct}
        onCheckedChange={edited.recordMarksInternal}
      />
      {say(text.internal)}
    </label>
  );
  return (
    <DraftCard
      {...{ entry, flight, connector }}
      icon={<Icon name="video-camera" aria-hidden />}
      title={say(text.title)}
      notes={
        <>
          {notices}
          {excess > 0 && <AnswerNote>{say(text.tooLong, { count: excess })}</AnswerNote>}
        </>
      }
      control={markInternal}
      prepareSend={send && (() => send)}
    >
      <RequestText>{visibleLineOf(audience)}</RequestText>
      <DraftBodyEditor
        body={body}
        isEditable={flight.canAct}
        revision={revision}
        onEdit={edited.recordBody}
      />
    </DraftCard>
  );
}
