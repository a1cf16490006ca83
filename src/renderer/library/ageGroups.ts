const AGE_GROUPS = ['today', 'week', 'older'] as const;
export type AgeGroup = (typeof AGE_GROUPS)[number];

const DAYS_OF_WEEK = 7;

/** Days begin at midnight, as people count them. */
export function groupByAge<Item extends { timestampMs: number | null }>(
  items: readonly Item[],
  nowMs: number,
): { key: AgeGroup; items: Item[] }[] {
  const now = new Date(nowMs);
  const dayBegan = (daysAgo: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo).getTime();
  const [today, week] = [dayBegan(0), dayBegan(DAYS_OF_WEEK - 1)];
  const groups = Map.groupBy(items, ({ timestampMs }): AgeGroup => {
    if (timestampMs === null || timestampMs < week) return 'older';
    return timestampMs >= today ? 'today' : 'week';
  });
  return AGE_GROUPS.flatMap((key) => {
    const found = groups.get(key);
    return found ? [{ key, items: found }] : [];
  });
}
