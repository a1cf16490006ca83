import type { MessageValues } from '../../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { LastEntry } from '../../../client/roster/agentRow.ts';
import { text } from '../../messages.ts';

/** What would make a heading, a list or emphasis of the words. */
const markup = /^\s*(#{1,6}|[-*+>]|\d+[.)])\s+|\*\*|`+/gm;

/** The newest thing of a conversation in one line; empty when nothing has been said. */
export function lastEntryPreviewText(
  entry: LastEntry | null,
  say: (id: MessageId, values?: MessageValues) => string,
): string {
  switch (entry?.kind) {
    case 'text':
      return entry.text.replaceAll(markup, '').replaceAll(/\s+/g, ' ').trim();
    case 'attachment':
      return say(text.sentFiles, { count: entry.count });
    case 'link':
      return entry.url;
    default:
      return '';
  }
}
