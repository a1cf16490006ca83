import type { AnalyticsUser, BotAnalytics } from '../../../../contracts/host/botReview.ts';
import type { TeamMember } from '../../../../contracts/host/teams.ts';
import { sumOf } from '../../../../foundation/sumOf.ts';

const LEAST_MINUTES_SHOWN = 60;
const LEAST_TOP_USER_MINUTES = 1;

/** The first day, the middle one and the last. */
const axisDayIndexesOf = (length: number) =>
  length === 0 ? [] : [...new Set([0, Math.floor((length - 1) / 2), length - 1])];

/** Leaves out users who saved too little time, if saved time is measured at all. */
export const countedTopUsersOf = (users: readonly AnalyticsUser[], minutesSavedMeasured: boolean) =>
  users.filter(({ minutesSaved }) => !minutesSavedMeasured || minutesSaved >= LEAST_TOP_USER_MINUTES);

/** The figures of the last `windowDays` days. */
export function botAnalyticsWindowOf(analytics: BotAnalytics, windowDays = 30) {
  const days = analytics.days.slice(-windowDays);
  const messages = days.map(({ userTurns }) => userTurns);
  const minutesSaved = days.map((day) => day.minutesSaved);
  const totalMessages = sumOf(messages);
  const totalMinutesSaved = sumOf(minutesSaved);
  const ranked = analytics.topUsersByWindow.find((entry) => entry.windowDays === windowDays);
  const wholeDays = windowDays >= analytics.days.length ? analytics.days.length : null;
  const topUsersDays = ranked ? windowDays : wholeDays;
  return {
    days: days.map(({ day }) => day),
    axisDayIndexes: axisDayIndexesOf(days.length),
    messages,
    totalMessages,
    minutesSaved,
    cumulativeMinutesSaved: minutesSaved.map((_, index) => sumOf(minutesSaved.slice(0, index + 1))),
    totalMinutesSaved,
    isHoursSavedShown: analytics.minutesSavedMeasured && totalMinutesSaved >= LEAST_MINUTES_SHOWN,
    topUsers: countedTopUsersOf(ranked?.topUsers ?? analytics.topUsers, analytics.minutesSavedMeasured),
    /** Null when the top users are counted over more days than the window has. */
    topUsersDays,
    topUsersTotalMessages:
      topUsersDays === null ? sumOf(analytics.days.map(({ userTurns }) => userTurns)) : totalMessages,
  };
}

export type AnalyticsWindow = ReturnType<typeof botAnalyticsWindowOf>;
export type TopUsersFigures = Pick<AnalyticsWindow, 'topUsers' | 'topUsersDays' | 'topUsersTotalMessages'>;
export type UserRole = 'owner' | 'manager' | 'collaborator';

export function topUserRowsOf(
  users: readonly AnalyticsUser[],
  totalMessages: number,
  roster: readonly TeamMember[],
  roleOf: (userId: number) => UserRole | null,
) {
  const most = Math.max(1, ...users.map(({ userTurns }) => userTurns));
  return users.map((user, index) => {
    const isMember = !user.isExternal && user.userId !== 0;
    const member = (isMember && roster.find(({ userId }) => userId === user.userId)) || null;
    return {
      key: isMember ? `user-${user.userId}` : `external-${index}`,
      rank: index + 1,
      user,
      member,
      isMember,
      isSelf: member?.isViewer === true,
      role: isMember ? roleOf(user.userId) : null,
      barFraction: user.userTurns / most,
      messageShare: totalMessages > 0 ? user.userTurns / totalMessages : 0,
    };
  });
}
