// Previews of entries, for where there is room for only a few words. Files count together with those before them.
import type { EntryOfKind, SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { PANEL_MESSAGE_LENGTH } from '../../../contracts/host/desktopMount.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { attachmentsSummary, type KindCount } from '../../../foundation/model/previews/attachmentTexts.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { previewTextOf } from '../../chat/references/EntryPreview.tsx';
import { attachedTo, attachmentsOf } from '../../chat/rows/entryAttachments.ts';

export interface BotPreview {
  from: 'bot';
  /** Of the first entry. */
  id: string;
  text: string;
  /** The files of a run of entries without words. */
  files: readonly KindCount[];
}

export interface UserPreview {
  from: 'user';
  id: string;
  /** Names the prompt, which may come as several entries. */
  send: string | undefined;
  text: string;
  /** Files may come within the message, as entries of their own, or both ways. */
  messageAttachments: number;
  attachmentEntries: number;
}

export type TalkPreview = BotPreview | UserPreview;
type Message = EntryOfKind<'message'>;

export function foldBotPreview(
  entry: SendMessageEntry | Message,
  previous: TalkPreview | undefined,
  texts: Texts,
): BotPreview {
  const files = filesAlone(entry).map(({ kind }) => ({ kind, count: 1 }));
  if (files.length === 0) {
    const text = entry.kind === 'message' ? wordsOf(entry) : previewTextOf(texts, entry);
    return { from: 'bot', id: entry.id, text, files };
  }
  const run = previous?.from === 'bot' && previous.files.length > 0 ? previous : { id: entry.id, files: [] };
  const kinds = [...run.files, ...files];
  const text = attachmentsSummary(kinds.length, kinds, texts);
  return { from: 'bot', id: run.id, text, files: kinds };
}

export function foldUserPreview(
  entry: Message | EntryOfKind<'user-attachment'>,
  previous: TalkPreview | undefined,
): UserPreview {
  const { id, clientNonce: send = entry.batchId } = entry;
  const isSameSend = previous?.from === 'user' && send !== undefined && previous.send === send;
  const before = isSameSend ? previous : { id, text: '', messageAttachments: 0, attachmentEntries: 0 };
  const { images, attachments } = attachedTo(entry);
  const isMessage = entry.kind === 'message';
  return {
    from: 'user',
    id: before.id,
    send,
    text: before.text || (isMessage ? wordsOf(entry) : ''),
    messageAttachments: before.messageAttachments + images.length + attachments.length,
    attachmentEntries: before.attachmentEntries + (isMessage ? 0 : 1),
  };
}

const wordsOf = ({ content }: Message) =>
  markdownToPlainText(content, PANEL_MESSAGE_LENGTH - 1, 'lines').text.trim();

function filesAlone(entry: SendMessageEntry | Message) {
  const words = entry.kind === 'message' ? entry.content : entry.message.content;
  const { images, attachments } = attachedTo(entry);
  return [...attachmentsOf(entry), ...(words ? [] : [...images, ...attachments])];
}
