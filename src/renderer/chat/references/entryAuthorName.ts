import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export function entryAuthorName(
  { say }: Pick<Texts, 'say'>,
  entry: TranscriptEntry,
  botName?: string,
): string {
  const fallback = botName || say(text.bot);
  switch (entry.kind) {
    case 'message':
      return entry.fromAgent?.name || (entry.role === 'user' ? say(text.you) : fallback);
    case 'send-message':
      return entry.author?.name || fallback;
    case 'user-attachment':
    case 'voice-call':
      return say(text.you);
    default:
      return fallback;
  }
}
