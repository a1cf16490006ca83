import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { replyPreviewOf } from '../entry-views/reply-quote/replyPreview.ts';
import { roleClassOf } from '../rows/entryTraits.ts';
import { findWaitingEntries } from '../rows/openQuestion.ts';
import { isEarlierTurnReply, unseenMarkOf } from './unseenMark.ts';

/** What the line above the composer says. */
export type ChatLine =
  | { kind: 'working' }
  | { kind: 'reply'; reply: { text: string; entryId: string }; isUnread: boolean }
  | { kind: 'message'; text: string }
  | { kind: 'name' };

const MOST_CHARACTERS = 400;

const lineOfText = (said: string) => markdownToPlainText(said, MOST_CHARACTERS, 'single-line').text.trim();

/** The text of a message, or the prompt of a question. Empty for an entry without text. */
function lineOf(entry: TranscriptEntry): string {
  const preview = replyPreviewOf(entry);
  return 'text' in preview ? lineOfText(preview.text) : '';
}

/**
 * The last reply to the user's last message, or that message until there is one. A request says nothing by itself:
 * `awaited` is why the Bot waits for the user, or null.
 */
export function lastSaidOf(
  entries: readonly TranscriptEntry[],
  awaited: string | null,
): Exclude<ChatLine, { kind: 'working' }> {
  const request =
    findWaitingEntries(entries, undefined).at(-1) ??
    entries.findLast((entry) => entry.kind === 'send-message' && lineOf(entry) === '');
  if (awaited !== null && request)
    return {
      kind: 'reply',
      reply: { text: lineOf(request) || lineOfText(awaited), entryId: request.id },
      isUnread: false,
    };
  const at = entries.findLastIndex((entry) => entry.kind === 'message' && roleClassOf(entry) === 'user');
  const unseen = unseenMarkOf(entries, at);
  const reply = entries
    .slice(at + 1)
    .findLast(
      (entry) =>
        entry.kind === 'send-message' &&
        lineOf(entry) !== '' &&
        !(unseen && isEarlierTurnReply(entry, unseen)),
    );
  if (reply) return { kind: 'reply', reply: { text: lineOf(reply), entryId: reply.id }, isUnread: false };
  const asked = unseen && lineOf(unseen.mark);
  return asked ? { kind: 'message', text: asked } : { kind: 'name' };
}
