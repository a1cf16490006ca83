/** Whole parts of a whole amount, in the given proportions. They add up to it. */
export function partsOf(total: number, weights: readonly number[]): number[] {
  const sum = weights.reduce((one, other) => one + other, 0);
  let weighed = 0;
  let given = 0;
  return weights.map((weight) => {
    weighed += weight;
    const part = Math.round((total * weighed) / sum) - given;
    given += part;
    return part;
  });
}

/** Some days are busier than others. */
export const weightOfDay = (dayMs: number): number => 4 + ((Math.round(dayMs / 86_400_000) * 7) % 5);

/** The days from `startMs` until now, as the midnights at which they begin in UTC. */
export function daysUntil(nowMs: number, startMs: number): number[] {
  const first = new Date(startMs).setUTCHours(0, 0, 0, 0);
  const count = Math.max(1, Math.ceil((nowMs - first) / 86_400_000));
  return Array.from({ length: count }, (_, index) => first + index * 86_400_000);
}
