import { type CSSProperties, useEffect } from 'react';
import { DayChart } from '../../bots/manage/analytics/DayChart.tsx';
import { hoursText } from '../../bots/manage/analytics/formats.ts';
import { countedTopUsersOf } from '../../bots/manage/analytics/shownFigures.ts';
import { StatCard } from '../../bots/manage/analytics/StatCard.tsx';
import { TopUsers } from '../../bots/manage/analytics/TopUsers.tsx';
import { useKeyedStoreRead } from '../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { avatarColorOf } from '../../../foundation/model/bots/botLooks.ts';
import { sumOf } from '../../../foundation/sumOf.ts';
import { InfoPaneTabEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { botUsageViewOf } from './usageView.ts';

const USAGE = { name: 'bot-analytics', copy: text.usageFailed };

/** How much the Bot is used, at a glance. */
export function AnalyticsTab({ agent }: { agent: AgentRow }) {
  const { say, locale } = useTexts();
  const { botAnalytics } = useClient();
  useEffect(() => botAnalytics.refresh(agent.id), [botAnalytics, agent.id]);
  const read = useKeyedStoreRead(USAGE, agent.id, botAnalytics).map((analytics) => botUsageViewOf(analytics));
  const empty = <InfoPaneTabEmptyCopy>{say(text.noUsage)}</InfoPaneTabEmptyCopy>;
  const count = (value: number) => Math.round(value).toLocaleString(locale);
  const hours = (minutes: number) => hoursText(minutes, locale);
  return read.panel({
    empty,
    unavailable: empty,
    value(usage) {
      if (!usage.hasUsage) return empty;
      const { days } = usage;
      const axis = { days, axisDayIndexes: [...new Set([0, days.length - 1])] };
      const lastDays = say(text.lastDays, { count: days.length });
      const messages = sumOf(usage.messages);
      const bars = { kind: 'bars', format: count, describe: count, ...axis } as const;
      return (
        <div
          className="tamb-configure__usage"
          style={{ '--tamb-chart-ink': themeInk(avatarColorOf(agent)) } as CSSProperties}
        >
          <div className="tamb-stat-cards">
            <StatCard title={say(text.messages)} value={count(messages)} caption={lastDays}>
              <DayChart {...bars} label={say(text.messages)} values={usage.messages} />
            </StatCard>
            <StatCard
              title={say(text.peoplePerWeek)}
              value={count(usage.weeklyActiveUsers)}
              caption={say(text.inTheLastWeek)}
            >
              <DayChart {...bars} label={say(text.peoplePerWeek)} values={usage.weeklyActiveUsersByDay} />
            </StatCard>
            <StatCard
              title={say(text.peoplePerDay)}
              value={(sumOf(usage.dailyActiveUsers) / Math.max(1, days.length)).toLocaleString(locale, {
                maximumFractionDigits: 1,
              })}
              caption={say(text.onAverage, { count: days.length })}
            >
              <DayChart {...bars} label={say(text.peoplePerDay)} values={usage.dailyActiveUsers} />
            </StatCard>
            {usage.minutesSavedMeasured && (
              <StatCard
                title={say(text.timeSaved)}
                value={hours(usage.totalMinutesSaved)}
                caption={say(text.sinceTheStart)}
              >
                <DayChart
                  {...bars}
                  kind="line"
                  label={say(text.timeSaved)}
                  values={usage.cumulativeMinutesSaved}
                  format={hours}
                  describe={hours}
                />
              </StatCard>
            )}
          </div>
          <TopUsers
            agent={agent}
            usage={{ ...usage, topUsers: countedTopUsersOf(usage.topUsers, usage.minutesSavedMeasured) }}
          />
        </div>
      );
    },
  });
}
