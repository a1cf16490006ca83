import { cardListOf } from './entryCards.ts';
import { isSetupEventHidden } from './teamSharedSetup.ts';
import type { SendMessageEntry, TranscriptEntry } from './transcriptEntry.ts';

/** Whether the entry never becomes a row. */
export function isHiddenEntry(entry: TranscriptEntry): boolean {
  switch (entry.kind) {
    case 'tool-call':
      return true;
    case 'send-message':
      return isSpentCallQuestion(entry) || hasNothingYet(entry);
    case 'event':
      return (
        entry.event.type === 'desktop-goal' ||
        (entry.event.type === 'team-shared' && isSetupEventHidden(entry.event))
      );
    default:
      return false;
  }
}

const isSpentCallQuestion = ({ id, message }: SendMessageEntry) =>
  message.type === 'user-form' && message.phoneCallQuestion == null && id.startsWith('phone-call-question:');

/** A streamed message is announced before its first word. */
const hasNothingYet = (entry: SendMessageEntry) =>
  entry.message.type === 'text' &&
  entry.message.content === '' &&
  !cardListOf(entry) &&
  ![entry.message.images, entry.message.attachments].some((list) => Array.isArray(list) && list.length > 0);
