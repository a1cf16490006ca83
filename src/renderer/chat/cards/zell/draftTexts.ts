import type { MessageValues } from '../../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { cleanRequestText } from '../actions/requestText.ts';
import type { ZellDraft, ZellDraftView } from './zellFacts.ts';
import { text } from './messages.ts';

type Say = (id: MessageId, values?: MessageValues) => string;

export const DISCARD_PROMPT = 'Discard this Zell draft';

function photosClauseOf({ media = [] }: ZellDraft, removedUrls: readonly string[]): string {
  const numbers = media.flatMap(({ url }, index) => (removedUrls.includes(url) ? [String(index + 1)] : []));
  if (numbers.length === 0) return '';
  if (numbers.length === media.length) return ' without the photos';
  return ` without photo ${new Intl.ListFormat('en').format(numbers)}`;
}

export function zellSendPrompt(draft: ZellDraft, removedUrls: readonly string[]): string {
  const photos = photosClauseOf(draft, removedUrls);
  if (draft.type === 'post') return `Post my Zell draft${photos}`;
  if (draft.type === 'reply') return `Send my reply to @${draft.replyTo.author.username} on Zell${photos}`;
  const { username, name } = draft.to;
  return `Send my message to ${username ? `@${username}` : cleanRequestText(name)} on Zell${photos}`;
}

export function draftLabelsOf(draft: ZellDraft, say: Say): Record<'title' | 'send' | 'sent', string> {
  if (draft.type === 'post')
    return { title: say(text.postDraft), send: say(text.post), sent: say(text.posted) };
  if (draft.type === 'chat')
    return {
      title: say(text.chatDraft, { name: draft.to.name }),
      send: say(text.send),
      sent: say(text.sent),
    };
  const handle = draft.replyTo.author.username;
  return { title: say(text.replyDraft, { handle }), send: say(text.reply), sent: say(text.replied) };
}

export function zellResolvedDraftText({ draft, state }: ZellDraftView, say: Say): string {
  const isSent = state === 'sent';
  if (draft.type === 'post')
    return say(isSent ? text.postedText : text.discardedText, { text: cleanRequestText(draft.text, 120) });
  if (draft.type === 'chat') return say(isSent ? text.sentTo : text.discardedChat, { name: draft.to.name });
  return say(isSent ? text.repliedTo : text.discardedReply, { handle: draft.replyTo.author.username });
}
