import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

/** Nothing for what the user has written. In a room, `authId` tells the user from other people. */
export function otherAuthorNameOf(
  { say }: Pick<Texts, 'say'>,
  entry: TranscriptEntry,
  { botName, authId }: { botName?: string | undefined; authId?: string | undefined },
): string | null {
  const fallback = botName || say(text.bot);
  switch (entry.kind) {
    case 'message': {
      const user = entry.fromUser;
      const isSomebodyElse = authId !== undefined && user?.authId !== undefined && user.authId !== authId;
      if (isSomebodyElse && user.name) return user.name;
      return entry.fromAgent?.name || (entry.role === 'user' ? null : fallback);
    }
    case 'send-message':
      return entry.author?.name || fallback;
    case 'user-attachment':
    case 'voice-call':
      return null;
    default:
      return fallback;
  }
}
