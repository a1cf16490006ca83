import { expect, test } from 'vitest';
import { botUsageViewOf } from './usageView.ts';

const reading = (dayCount: number) => ({
  days: Array.from({ length: dayCount }, (_, index) => ({
    day: `day ${index}`,
    userTurns: index === 0 ? 1 : 0,
    minutesSaved: 10,
    activeUsers: 1,
    trailingSevenDayActiveUsers: index,
  })),
  topUsers: [],
  topUsersByWindow: [],
  minutesSavedMeasured: true,
  totalMinutesSaved: 0,
  minutesSavedBeforeWindow: 1000,
  weeklyActiveUsers: 1,
});

test.each([
  [12, 12, 1010],
  [40, 30, 1110],
])(
  'of %i days, the last %i are drawn, and the total includes the time saved before',
  (all, shown, firstTotal) => {
    const usage = botUsageViewOf(reading(all));
    expect(usage.days).toHaveLength(shown);
    expect(usage.cumulativeMinutesSaved[0]).toBe(firstTotal);
    expect(usage.weeklyActiveUsersByDay.at(-1)).toBe(all - 1);
    expect(usage).toMatchObject({ hasUsage: true, topUsersDays: all, topUsersTotalMessages: 1 });
  },
);
