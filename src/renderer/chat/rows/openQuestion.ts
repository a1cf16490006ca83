import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isForAnotherMember, isPendingRequest } from '../../client/entries/targetedAsk.ts';
import { widgetOf } from '../../client/entries/widgetState.ts';
import { roleClassOf } from './entryTraits.ts';

/** The newest question that still takes an answer. Whatever the user has sent or answered since closes it. */
export function findOpenWidgetQuestion(
  entries: readonly (TranscriptEntry | undefined)[],
  { isComposerAnswerPath = false }: { isComposerAnswerPath?: boolean } = {},
): SendMessageEntry | null {
  for (let index = entries.length - 1; index >= 0; index--) {
    const entry = entries[index];
    if (entry && roleClassOf(entry) === 'user') return null;
    if (entry?.kind !== 'send-message') continue;
    if (entry.respondedValue != null) return null;
    const isPassedOver = entry.widgetDismissed || (entry.widgetSkipped && !isComposerAnswerPath);
    if (!isPassedOver && widgetOf(entry)?.options.length) return entry;
  }
  return null;
}

/** All that waits for the viewer: approvals, permissions and the open question, oldest first. */
export function findWaitingEntries(
  entries: readonly TranscriptEntry[],
  viewerAuthId: string | undefined,
): TranscriptEntry[] {
  const question = findOpenWidgetQuestion(entries);
  return entries.filter(
    (entry) =>
      entry.kind === 'send-message' &&
      (entry === question || isPendingRequest(entry)) &&
      !isForAnotherMember(entry, viewerAuthId),
  );
}
