import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { KitTimestamp } from '../../platform/app-kit/text/KitTimestamp.tsx';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { text } from './messages.ts';

function LastActivityLine({ atMs }: { atMs: number }) {
  const texts = useTexts();
  const nowMs = useNowMs();
  const ago = formatRelativeTime(texts, atMs, { nowMs, includeAgo: true, nowLabel: texts.say(text.justNow) });
  return (
    ago && (
      <KitTimestamp
        dateTime={new Date(atMs).toISOString()}
        title={dateText(atMs, 'dateAndTime', texts.locale)}
      >
        {texts.say(text.active, { ago })}
      </KitTimestamp>
    )
  );
}

export const LastActivityBlock = ({
  lastActivityAt,
  detail,
}: {
  lastActivityAt?: number;
  detail?: string;
}) => (
  <div className="tamb-group-chat__activity">
    {detail && (
      <KitText as="p" level="body2" color="secondary">
        {detail}
      </KitText>
    )}
    {lastActivityAt !== undefined && <LastActivityLine atMs={lastActivityAt} />}
  </div>
);
