import type { BotAnalytics } from '../../../contracts/host/botReview.ts';
import { sumOf } from '../../../foundation/sumOf.ts';

/** The last days of a reading. The minutes saved before them count too. */
export function botUsageViewOf(analytics: BotAnalytics, windowDays = 30) {
  const days = analytics.days.slice(-windowDays);
  const before = analytics.days.slice(0, -windowDays);
  let minutesSaved = analytics.minutesSavedBeforeWindow + sumOf(before.map((day) => day.minutesSaved));
  return {
    weeklyActiveUsers: analytics.weeklyActiveUsers,
    totalMinutesSaved: analytics.totalMinutesSaved,
    minutesSavedMeasured: analytics.minutesSavedMeasured,
    days: days.map(({ day }) => day),
    dailyActiveUsers: days.map(({ activeUsers }) => activeUsers),
    weeklyActiveUsersByDay: days.map(({ trailingSevenDayActiveUsers }) => trailingSevenDayActiveUsers),
    messages: days.map(({ userTurns }) => userTurns),
    cumulativeMinutesSaved: days.map((day) => (minutesSaved += day.minutesSaved)),
    /** Those of the whole reading, as are their days and messages. */
    topUsers: analytics.topUsers,
    topUsersDays: analytics.days.length,
    topUsersTotalMessages: sumOf(analytics.days.map(({ userTurns }) => userTurns)),
    hasUsage: analytics.totalMinutesSaved !== 0 || analytics.days.some(({ userTurns }) => userTurns > 0),
  };
}
