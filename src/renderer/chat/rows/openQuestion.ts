import { isPhoneCallQuestion } from '../../../card-formats/forms/userForm.ts';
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

/** A phone question is left out: it ends with its call, which its entry doesn't tell. */
function asksForInput(entry: SendMessageEntry): boolean {
  if (entry.message.type === 'secret-request') return entry.secretProvided !== true;
  return entry.message.type === 'user-form' && entry.formResolution == null && !isPhoneCallQuestion(entry);
}

/** All that waits for the viewer, oldest first. Secrets and forms, like the question, count until the user writes again. */
export function findWaitingEntries(
  entries: readonly TranscriptEntry[],
  viewerAuthId: string | undefined,
): TranscriptEntry[] {
  const question = findOpenWidgetQuestion(entries);
  const lastOwnIndex = entries.findLastIndex((entry) => roleClassOf(entry) === 'user');
  return entries.filter(
    (entry, index) =>
      entry.kind === 'send-message' &&
      (entry === question || isPendingRequest(entry) || (index > lastOwnIndex && asksForInput(entry))) &&
      !isForAnotherMember(entry, viewerAuthId),
  );
}
