import { type CSSProperties, useEffect, useId, useState } from 'react';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { avatarColorOf } from '../../../../foundation/model/bots/botLooks.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { themeInk } from '../../../platform/mascot/design/colors.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../../platform/ui-kit/choices/SegmentedControl.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './analytics.css';
import { type AnalyticsWindow, botAnalyticsWindowOf } from './shownFigures.ts';
import { AnimatedFigure } from './AnimatedFigure.tsx';
import { DayChart } from './DayChart.tsx';
import { hoursText } from './formats.ts';
import { text } from './messages.ts';
import { StatCard } from './StatCard.tsx';
import { TopUsers } from './TopUsers.tsx';

const ANALYTICS = { name: 'bot-analytics', copy: text.failed };
const RANGES = [7, 30, 90];

export function AnalyticsSection({ agent }: { agent: AgentRow }) {
  const { say } = useTexts();
  const headingId = useId();
  const { botAnalytics } = useClient();
  const [range, setRange] = useState(30);
  useEffect(() => botAnalytics.refresh(agent.id), [botAnalytics, agent.id]);
  const read = useKeyedStoreRead(ANALYTICS, agent.id, botAnalytics);
  const hasUsage = shownValueOf(read)?.days.some(({ userTurns }) => userTurns > 0);

  const rangeControl = (
    <SegmentedControl
      aria-label={say(text.range)}
      value={String(range)}
      onValueChange={(days) => setRange(Number(days))}
    >
      {RANGES.map((count) => (
        <SegmentedControl.Item key={count} value={String(count)}>
          {say(text.days, { count })}
        </SegmentedControl.Item>
      ))}
    </SegmentedControl>
  );
  const empty = (
    <KitText as="p" level="body2" color="tertiary" className="tamb-info-empty">
      <Icon name="chart-bars" />
      {say(text.noUsage)}
    </KitText>
  );
  const ink = { '--tamb-chart-ink': themeInk(avatarColorOf(agent)) } as CSSProperties;
  return (
    <div style={ink}>
      <InfoPaneSection
        heading={say(text.analytics)}
        headingId={headingId}
        headingTrailing={hasUsage && rangeControl}
      >
        {read
          .map((analytics) => botAnalyticsWindowOf(analytics, range))
          .row({
            empty,
            unavailable: empty,
            loading: (
              <KitText as="p" role="status" level="body2" color="tertiary" className="tamb-info-empty">
                {say(text.loading)}
              </KitText>
            ),
            value: (usage) =>
              hasUsage ? (
                <>
                  <UsageCards usage={usage} />
                  <TopUsers agent={agent} usage={usage} />
                </>
              ) : (
                empty
              ),
          })}
      </InfoPaneSection>
    </div>
  );
}

function UsageCards({ usage }: { usage: AnalyticsWindow }) {
  const { say, locale } = useTexts();
  const { days, axisDayIndexes } = usage;
  const caption = say(text.lastDays, { count: days.length });
  const count = (value: number) => Math.round(value).toLocaleString(locale);
  const hours = (minutes: number) => hoursText(minutes, locale);
  const explanation = (
    <Tooltip content={say(text.timeSavedExplained)} openDelay={0} closeOnClick={false}>
      <IconButton icon="info" size="xs" variant="ghost" rounded aria-label={say(text.aboutTimeSaved)} />
    </Tooltip>
  );
  return (
    <div className="tamb-stat-cards">
      <StatCard
        title={say(text.messages)}
        value={<AnimatedFigure value={usage.totalMessages} format={count} />}
        caption={caption}
      >
        <DayChart
          kind="bars"
          label={say(text.messages)}
          {...{ days, axisDayIndexes }}
          values={usage.messages}
          format={count}
          describe={(value) => say(text.messageCount, { count: value })}
        />
      </StatCard>
      {usage.isHoursSavedShown && (
        <StatCard
          title={say(text.timeSaved)}
          trailing={explanation}
          value={<AnimatedFigure value={usage.totalMinutesSaved} format={hours} />}
          caption={caption}
        >
          <DayChart
            kind="line"
            label={say(text.timeSaved)}
            {...{ days, axisDayIndexes }}
            values={usage.cumulativeMinutesSaved}
            format={hours}
            describe={(minutes) => say(text.timeSavedSoFar, { time: hours(minutes) })}
          />
        </StatCard>
      )}
    </div>
  );
}
