import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { PANEL_MESSAGE_LENGTH, type PanelHistoryMessage } from '../../../contracts/host/desktopMount.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SendStates } from '../../client/send/sendStatesByEntry.ts';
import { text as deliveryText } from '../../chat/entry-views/delivery/messages.ts';
import { replyPreviewOf } from '../../chat/entry-views/reply-quote/replyPreview.ts';
import { foldBotPreview, foldUserPreview, type TalkPreview } from './foldPreviews.ts';

const MOST_MESSAGES = 8;

/** What has been said since `sinceMs`, without what is still being written. `awaited` names what the Bot waits for. */
export function talkSince(
  entries: readonly TranscriptEntry[],
  sinceMs: number,
  texts: Texts,
  awaited: string | null,
): PanelHistoryMessage[] {
  const talk: TalkPreview[] = [];
  let toldId: string | undefined;
  for (const entry of entries) {
    if ((entry.timestampMs ?? 0) < sinceMs) continue;
    const preview = previewAfter(talk.at(-1), entry, texts);
    if (!preview) continue;
    toldId = entry.id;
    if (talk.at(-1)?.id === preview.id) talk.pop();
    talk.push(preview);
  }
  const messages = talk.slice(-MOST_MESSAGES).map((preview) => ({
    id: preview.id,
    from: preview.from,
    text: preview.text.slice(0, PANEL_MESSAGE_LENGTH),
    attachmentCount: attachmentCountOf(preview),
  }));
  // If a request were left out, it would look as if the Bot didn't answer.
  const last = entries.at(-1);
  const isLeftOut = last && last.id !== toldId && (last.timestampMs ?? 0) >= sinceMs;
  if (awaited && isLeftOut && !isByUser(last))
    messages.push({ id: last.id, from: 'bot', text: awaited, attachmentCount: 0 });
  return messages.slice(-MOST_MESSAGES);
}

/** A prompt that was refused would look as if the Bot were silent. */
export function withFailures(
  talk: readonly PanelHistoryMessage[],
  sendStates: SendStates,
  { say }: Texts,
): PanelHistoryMessage[] {
  const note = `\n${say(deliveryText.failedToSend)}`;
  return talk.map((message) => {
    const state = sendStates.get(message.id);
    const hasFailed = state?.kind === 'failed' || (state?.kind === 'part' && state.isFailed);
    const words = message.text.slice(0, PANEL_MESSAGE_LENGTH - note.length);
    return hasFailed ? { ...message, text: `${words}${note}`.trim() } : message;
  });
}

/** Null for what the panel doesn't show. */
function previewAfter(
  previous: TalkPreview | undefined,
  entry: TranscriptEntry,
  texts: Texts,
): TalkPreview | null {
  if (entry.kind === 'user-attachment') return foldUserPreview(entry, previous);
  // For a request, the panel says what is awaited.
  if (entry.kind === 'send-message')
    return entry.streaming || replyPreviewOf(entry).kind === 'card'
      ? null
      : foldBotPreview(entry, previous, texts);
  if (entry.kind !== 'message' || entry.isStreaming) return null;
  const preview = isByUser(entry) ? foldUserPreview(entry, previous) : foldBotPreview(entry, previous, texts);
  return preview.text || attachmentCountOf(preview) > 0 ? preview : null;
}

/** A prompt's files are counted apart from its words. A Bot's files are summed up in its text. */
const attachmentCountOf = (preview: TalkPreview) =>
  preview.from === 'user' ? Math.max(preview.messageAttachments, preview.attachmentEntries) : 0;

const isByUser = (entry: TranscriptEntry) =>
  entry.kind === 'user-attachment' || (entry.kind === 'message' && entry.role === 'user');
