import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { localToolActionSummary, oneLineOf, settledStatusOf } from './actionSummary.ts';
import { text } from './messages.ts';

/** An ask that only the phone can answer. */
export function PhoneToolAskCard({ ask }: { ask: LocalToolPermissionAsk }) {
  const say = useTranslate();
  const title = visibleLineOf(ask.title?.trim() || say(text.phone));
  const status = say(ask.status === 'pending' ? text.waitingOnPhone : settledStatusOf(ask.status).label);
  const summary =
    visibleLineOf(oneLineOf(ask.description)) ||
    localToolActionSummary(say, { action: ask.action, target: '' });
  return (
    <SourceCard
      name={`${status}: ${title}`}
      icon={<Icon name="device-mobile" aria-hidden />}
      label={say(text.phone)}
      status={status}
    >
      <h3 className="tamb-request__title" dir="auto">
        {title}
      </h3>
      {summary && <RequestText>{summary}</RequestText>}
    </SourceCard>
  );
}
