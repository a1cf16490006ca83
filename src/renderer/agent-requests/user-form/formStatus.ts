import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';

const STATUSES = ['submitted', 'fill_failed', 'dismissed', 'escalated', 'stale'] as const;
export type FormStatus = (typeof STATUSES)[number];

/** How the form has ended. Absent while it is open. `given` is what this window knows before the entry does. */
export function formStatusOf(entry: SendMessageEntry, given: FormStatus | undefined): FormStatus | undefined {
  const resolution = entry.formResolution ?? given;
  if (resolution === undefined) return undefined;
  if (resolution === 'submitted' && entry.formFieldOutcomes?.some(({ fillFailed }) => fillFailed))
    return 'fill_failed';
  return STATUSES.find((status) => status === resolution) ?? 'stale';
}
