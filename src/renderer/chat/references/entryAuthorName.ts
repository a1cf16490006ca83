import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { displayedAuthorOf, type MessageAuthorAttribution } from '../rows/authorship.ts';
import { text } from './messages.ts';

/**
 * Null for what the user has written. `authId` tells the user from other people in a room, and `viewer` also in a Bot's
 * conversation that several take part in.
 */
export function otherAuthorNameOf(
  { say }: Pick<Texts, 'say'>,
  entry: TranscriptEntry,
  {
    botName,
    authId,
    viewer,
  }: {
    botName?: string | undefined;
    authId?: string | undefined;
    viewer?: MessageAuthorAttribution | undefined;
  },
): string | null {
  const fallback = botName || say(text.bot);
  switch (entry.kind) {
    case 'message': {
      const user = entry.fromUser;
      const isSomebodyElse = authId !== undefined && user?.authId !== undefined && user.authId !== authId;
      if (isSomebodyElse && user.name) return user.name;
      const member = viewer && displayedAuthorOf({ say }, entry, viewer)?.author.name;
      if (member) return member;
      return entry.fromAgent?.name || (entry.role === 'user' ? null : fallback);
    }
    case 'send-message':
      return entry.author?.name || fallback;
    case 'user-attachment':
      return displayedAuthorOf({ say }, entry, viewer)?.author.name ?? null;
    case 'voice-call':
      return null;
    default:
      return fallback;
  }
}
