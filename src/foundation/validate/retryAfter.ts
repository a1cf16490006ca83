/** Reads an HTTP `Retry-After` header, which holds seconds or a date. Absent when there is nothing to read. */
export function parseRetryAfterHeaderMs(
  header: string | null | undefined,
  nowMs: number,
): number | undefined {
  const text = header?.trim() ?? '';
  if (/^\d{1,10}$/.test(text)) return Number(text) * 1000;
  // The platform also reads dates into texts such as "1.5".
  const dateMs = /^[a-z]+, .+ GMT$/i.test(text) ? Date.parse(text) : Number.NaN;
  return Number.isNaN(dateMs) ? undefined : Math.max(0, dateMs - nowMs);
}
