import { splitMessagesSendTarget } from '../../../foundation/local-tools/sendTargets.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { phoneText } from '../../platform/app-kit/fields/phoneCountry.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { NamedHandle } from './AskTarget.tsx';
import { MessagesAppIcon } from './MessagesAppIcon.tsx';
import { text } from './messages.ts';
import './sentText.css';

export interface SendIMessageApprovalCardProps {
  entryId: string;
  target: string;
  recipientName?: string;
  alwaysAllowed: boolean;
}

/** A text message that the user allowed to go out. */
export function SendIMessageApprovalCard({
  entryId,
  target,
  recipientName,
  alwaysAllowed,
}: SendIMessageApprovalCardProps) {
  const say = useTranslate();
  const { holdEntry } = useTranscriptInteractions();
  const message = splitMessagesSendTarget(target);
  const handle = phoneText(message.recipient);
  // The name is the Bot's word, so the handle goes with it. Each keeps its own direction.
  const recipient = [
    recipientName && `\u2068${visibleLineOf(recipientName)}\u2069`,
    handle && `\u2066${visibleLineOf(handle)}\u2069`,
  ]
    .filter(Boolean)
    .join(' · ');
  return (
    <SourceCard
      name={say(text.messages)}
      icon={<MessagesAppIcon />}
      label={say(text.messages)}
      status={say(text.sent)}
      detail={recipient}
      onClick={() => holdEntry?.(entryId, 'unless-pinned')}
    >
      {(message.text || alwaysAllowed) && (
        <>
          <RequestText>
            {say(text.to)} <NamedHandle name={recipientName} handle={handle} />
          </RequestText>
          {message.text && (
            <p className="tamb-sent-text" dir="auto">
              {message.text}
            </p>
          )}
          {alwaysAllowed && <RequestText>{say(text.laterMessages, { recipient })}</RequestText>}
        </>
      )}
    </SourceCard>
  );
}
