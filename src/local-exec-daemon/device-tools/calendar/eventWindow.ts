import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { localMidnight, parseTime } from '../localTime.ts';
import { invalidInput } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import { fieldsOf, limitOf } from '../toolInput.ts';

const DEFAULT_SPAN_MS = 7 * DAY_MS;
export const MAX_SPAN_MS = 92 * DAY_MS;

function parseMs(field: 'from' | 'to', text: unknown): number | undefined {
  if (typeof text !== 'string') return undefined;
  const time = parseTime(text);
  if (!time) throw invalidInput(TOOL.readCalendar, `${field} is not an ISO 8601 date`);
  return time.allDay && field === 'to' ? localMidnight(time.ms, 1) : time.ms;
}

export const EventWindow = {
  window(input: unknown, nowMs: number): { fromMs: number; toMs: number; limit: number } {
    const { from, to, limit } = fieldsOf(input);
    const fromMs = parseMs('from', from) ?? nowMs;
    const toMs = parseMs('to', to) ?? fromMs + DEFAULT_SPAN_MS;
    if (toMs <= fromMs) throw invalidInput(TOOL.readCalendar, 'to must be after from');
    return { fromMs, toMs: Math.min(toMs, fromMs + MAX_SPAN_MS), limit: limitOf(limit, 50, 200) };
  },
};
