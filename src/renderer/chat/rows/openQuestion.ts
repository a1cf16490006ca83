import { isPhoneCallQuestion } from '../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isForAnotherMember, isPendingRequest } from '../../client/entries/targetedAsk.ts';
import { widgetOf } from '../../client/entries/widgetState.ts';
import { roleClassOf } from './entryTraits.ts';

type Entries = readonly (TranscriptEntry | undefined)[];

/** The texts that a user's message may have when it repeats the answer; null when none does. */
function repeatedAnswerOf(entry: SendMessageEntry): readonly unknown[] | null {
  if (!entry.respondedValueEchoed) return null;
  const { respondedValue: given } = entry;
  return [given, widgetOf(entry)?.options.find(({ value }) => value === given)?.label];
}

/**
 * Where the user last wrote or sent something, or -1. That closes the questions before it. A message that only repeats
 * an answer doesn't count.
 */
export function lastOwnIndexOf(entries: Entries): number {
  const answers: (readonly unknown[])[] = [];
  let last = -1;
  for (const [index, entry] of entries.entries()) {
    const answer = entry?.kind === 'send-message' && repeatedAnswerOf(entry);
    if (answer) answers.push(answer);
    if (!entry || roleClassOf(entry) !== 'user') continue;
    const place = entry.kind === 'message' ? answers.findIndex((texts) => texts.includes(entry.content)) : -1;
    if (place === -1) last = index;
    else answers.splice(place, 1);
  }
  return last;
}

/** The newest question that still takes an answer. Whatever the user has written or sent since closes it. */
export function findOpenWidgetQuestion(
  entries: Entries,
  { isComposerAnswerPath = false }: { isComposerAnswerPath?: boolean } = {},
): SendMessageEntry | null {
  for (let index = entries.length - 1, last = lastOwnIndexOf(entries); index > last; index--) {
    const entry = entries[index];
    if (entry?.kind !== 'send-message' || entry.respondedValue != null) continue;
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
  const lastOwnIndex = lastOwnIndexOf(entries);
  return entries.filter(
    (entry, index) =>
      entry.kind === 'send-message' &&
      (entry === question || isPendingRequest(entry) || (index > lastOwnIndex && asksForInput(entry))) &&
      !isForAnotherMember(entry, viewerAuthId),
  );
}
