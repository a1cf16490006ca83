import type { GroupChatLine } from '../../../contracts/host/texting.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function ChatLines({ lines, botName }: { lines: readonly GroupChatLine[]; botName: string }) {
  const { say } = useTexts();
  return (
    <ol className="tamb-group-chat__lines">
      {lines.flatMap((line, index) => [
        line.omittedBefore > 0 && (
          <li key={`gap-${index}`} className="tamb-group-chat__gap">
            {say(text.gap, { omitted: line.omittedBefore })}
          </li>
        ),
        <ChatLine key={`line-${index}`} line={line} botName={botName} />,
      ])}
    </ol>
  );
}

function ChatLine({ line, botName }: { line: GroupChatLine; botName: string }) {
  const { say, locale } = useTexts();
  const { author, attachments, timestampMs } = line;
  const who = { host: say(text.you), bot: botName, member: line.member ?? say(text.member) }[author];
  const time = timestampMs && dateText(timestampMs, 'dayAndTime', locale);
  return (
    <li className="tamb-group-chat__line" data-author={author}>
      <span className="tamb-group-chat__meta">
        <bdi>{who}</bdi> {line.pending ? say(text.pending) : time}
      </span>
      <p dir="auto">
        {line.text}
        {attachments > 0 && (
          <span className="tamb-group-chat__meta">{say(text.attachments, { count: attachments })}</span>
        )}
      </p>
    </li>
  );
}
