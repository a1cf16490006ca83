import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { PANEL_MESSAGE_LENGTH, type PanelHistoryMessage } from '../../../contracts/host/desktopMount.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { replyPreviewOf } from '../../chat/entry-views/reply-quote/replyPreview.ts';
import { previewTextOf } from '../../chat/references/EntryPreview.tsx';

const MOST_MESSAGES = 8;

/** What has been said since then, without what is still being written. `awaited` names what the Bot waits for. */
export function talkSince(
  entries: readonly TranscriptEntry[],
  sinceMs: number,
  texts: Pick<Texts, 'say'>,
  awaited: string | null,
): PanelHistoryMessage[] {
  const talk: (PanelHistoryMessage & { send: string | undefined })[] = [];
  for (const entry of entries) {
    if ((entry.timestampMs ?? 0) < sinceMs) continue;
    const last = talk.at(-1);
    if (entry.kind === 'user-attachment') {
      const { id, clientNonce: send = entry.batchId } = entry;
      if (last && send !== undefined && last.send === send) last.attachmentCount += 1;
      else talk.push({ id, send, from: 'user', text: '', attachmentCount: 1 });
    } else if (entry.kind === 'send-message') {
      // The panel says of a request what is awaited.
      if (entry.streaming || replyPreviewOf(entry).kind === 'card') continue;
      const { id } = entry;
      talk.push({
        id,
        send: undefined,
        from: 'bot',
        text: previewTextOf(texts, entry),
        attachmentCount: 0,
      });
    } else if (entry.kind === 'message' && !entry.isStreaming) {
      const { id, content, role, clientNonce: send = entry.batchId } = entry;
      const from = role === 'user' ? 'user' : 'bot';
      const words = markdownToPlainText(content, PANEL_MESSAGE_LENGTH - 1, 'lines').text.trim();
      if (last && send !== undefined && last.send === send) last.text = words;
      else if (words) talk.push({ id, send, from, text: words, attachmentCount: 0 });
    }
  }
  // Left out, a request would look as if the Bot didn't answer.
  const last = entries.at(-1);
  const isLeftOut = last && last.id !== talk.at(-1)?.id && (last.timestampMs ?? 0) >= sinceMs;
  if (awaited && isLeftOut && !isByUser(last))
    talk.push({ id: last.id, send: undefined, from: 'bot', text: awaited, attachmentCount: 0 });
  return talk.slice(-MOST_MESSAGES).map(({ id, from, text, attachmentCount }) => ({
    id,
    from,
    text: text.slice(0, PANEL_MESSAGE_LENGTH),
    attachmentCount,
  }));
}

const isByUser = (entry: TranscriptEntry) =>
  entry.kind === 'user-attachment' || (entry.kind === 'message' && entry.role === 'user');
