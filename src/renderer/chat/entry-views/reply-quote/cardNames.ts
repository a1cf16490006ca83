import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

const names = new Map<string, MessageId>([
  ['canvas', text.page],
  ['visualization', text.drawing],
  ['phone-call', text.phoneCall],
]);

/** What a card without a title is called. */
export function cardNameOf(type: string): MessageId {
  if (type.endsWith('-draft')) return text.draft;
  if (/-(?:approval|consent|grant|permission|request)$/.test(type)) return text.request;
  return names.get(type) ?? text.card;
}
