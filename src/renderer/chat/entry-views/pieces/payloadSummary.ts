import type { SendMessagePayload } from '../../../../card-formats/transcriptEntry.ts';
import { cutWithEllipsis } from '../../../../foundation/plain-text/textStart.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

const SUMMARY_KEYS = new Set([
  'title',
  'subject',
  'prompt',
  'question',
  'summary',
  'content',
  'text',
  'body',
  'description',
]);
const MOST_LEVELS = 3;
const MOST_TEXTS = 4;
const MOST_CHARACTERS = 400;

/** The readable text of a payload that has no view. */
export function payloadSummaryText(payload: SendMessagePayload): string | undefined {
  if (payload.type === 'phone-call')
    return (typeof payload.summary === 'string' && payload.summary.trim()) || undefined;
  const texts = new Set<string>();
  const collect = (container: unknown, level: number) => {
    if (level > MOST_LEVELS || !(Array.isArray(container) || isUnknownRecord(container))) return;
    for (const [key, value] of Object.entries(container)) {
      if (texts.size === MOST_TEXTS) return;
      if (typeof value !== 'string') collect(value, level + 1);
      else if (SUMMARY_KEYS.has(key) && value.trim() !== '') texts.add(value.trim());
    }
  };
  collect(payload, 1);
  return cutWithEllipsis([...texts].join('\n'), MOST_CHARACTERS) || undefined;
}
