import { sumOf } from '../../foundation/sumOf.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';

const DAYS = 60;
const WINDOWS = [7, 30];

interface User {
  userId: number;
  displayName: string;
  isExternal?: boolean;
}

/** Invented figures: everybody writes on working days, each less than the one before, and more as time goes by. */
export function inventAnalytics(users: readonly User[], nowMs: number) {
  const dates = Array.from({ length: DAYS }, (_, index) => new Date(nowMs - (DAYS - 1 - index) * DAY_MS));
  const usage = users.map((user, rank) => ({
    user,
    minutesATurn: 3 + (rank % 3),
    turns: dates.map((date, index) => {
      const weight = date.getUTCDay() % 6 === 0 ? 0.15 : 1;
      return Math.round((weight * (3 + index / 8 + ((index * 5 + rank * 3) % 7))) / (1 + rank * 0.7));
    }),
  }));
  const activeIn = (from: number, to: number) =>
    usage.filter(({ turns }) => sumOf(turns.slice(Math.max(0, from), to + 1)) > 0).length;
  const topUsersOf = (windowDays: number) =>
    usage.map(({ user, turns, minutesATurn }) => {
      const days = turns.slice(-windowDays);
      const userTurns = sumOf(days);
      return {
        ...user,
        userTurns,
        minutesSaved: userTurns * minutesATurn,
        activeDays: days.filter(Boolean).length,
      };
    });
  const days = dates.map((date, index) => ({
    day: date.toISOString().slice(0, 10),
    userTurns: sumOf(usage.map(({ turns }) => turns[index] ?? 0)),
    minutesSaved: sumOf(usage.map(({ turns, minutesATurn }) => (turns[index] ?? 0) * minutesATurn)),
    activeUsers: activeIn(index, index),
    trailingSevenDayActiveUsers: activeIn(index - 6, index),
  }));
  return {
    days,
    weeklyActiveUsers: activeIn(DAYS - 7, DAYS),
    minutesSavedMeasured: true,
    totalMinutesSaved: sumOf(days.map(({ minutesSaved }) => minutesSaved)),
    topUsers: topUsersOf(DAYS),
    topUsersByWindow: WINDOWS.map((windowDays) => ({ windowDays, topUsers: topUsersOf(windowDays) })),
  };
}
