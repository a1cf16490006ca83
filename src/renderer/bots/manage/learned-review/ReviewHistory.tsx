import { useId } from 'react';
import type { ReviewItem } from '../../../../contracts/host/botReview.ts';
import type { TeamMember } from '../../../../contracts/host/teams.ts';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { ShowMoreList } from '../../../platform/app-kit/info-pane/ShowMoreList.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { changeText } from './ReviewCard.tsx';

const timeOf = ({ reviewedAtMs, createdAtMs }: ReviewItem) => reviewedAtMs ?? createdAtMs;

export function ReviewHistory(props: {
  items: readonly ReviewItem[];
  roster: readonly TeamMember[];
  nowMs: number;
}) {
  const { items, roster, nowMs } = props;
  const texts = useTexts();
  const { say } = texts;
  const headingId = useId();
  if (items.length === 0) return null;

  const renderRow = (item: ReviewItem) => {
    const reviewer = roster.find(({ userId }) => userId === item.reviewedByUserId);
    const isApproved = item.status === 'approved';
    const when = formatRelativeTime(texts, timeOf(item), {
      nowMs,
      includeAgo: true,
      nowLabel: say(text.justNow),
    });
    return (
      <InfoPaneRow
        key={item.itemId}
        lead={<Icon name={isApproved ? 'check-circle' : 'x-circle'} />}
        title={item.summary || changeText(texts, item.change)}
        meta={
          reviewer &&
          (reviewer.isViewer ? say(text.byYou) : say(text.byPerson, { name: reviewer.displayName }))
        }
        accessory={
          <KitText level="label" color="tertiary">
            {say(isApproved ? text.approved : text.rejected)} · {when}
          </KitText>
        }
      />
    );
  };
  return (
    <InfoPaneSection heading={say(text.history)} headingId={headingId}>
      <ShowMoreList
        headingId={headingId}
        pageSize={3}
        items={items.toSorted((one, other) => timeOf(other) - timeOf(one))}
        renderRow={renderRow}
      />
    </InfoPaneSection>
  );
}
