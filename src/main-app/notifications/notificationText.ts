import { approvalReasonText } from '../../card-formats/approvalCopy.ts';
import { localizeTrailingCards } from '../../card-formats/cardSummaries.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { entryPreviewText } from '../../foundation/model/previews/entryPreview.ts';
import { markdownToPlainText } from '../../foundation/plain-text/plainText.ts';
import { textStart } from '../../foundation/plain-text/textStart.ts';
import type { AgentStatusSummary } from './agentSummary.ts';
import type { AgentTransition } from './agentTransitions.ts';
import { messages } from './messages.ts';

/** Plain text. Whoever hands it to a desktop that reads markup escapes it. */
export interface NotificationText {
  title: string;
  body: string;
}

const MARKDOWN_READ_LENGTH = 2000;
const NAME_LENGTH = 80;
const BODY_LENGTH = 200;

export function notificationTextOf(
  transition: AgentTransition,
  displayName: string,
  texts: Texts,
): NotificationText {
  const name = oneLine(displayName, NAME_LENGTH) || texts.say(messages.yourBot);
  if (transition.kind === 'agent-done')
    return {
      title: name,
      body: oneLine(messageText(transition.agent, texts), BODY_LENGTH) || texts.say(messages.done),
    };
  return {
    title: texts.say(messages.isWaiting, { name }),
    body: oneLine(approvalReasonText(transition, texts), BODY_LENGTH) || texts.say(messages.waiting),
  };
}

function messageText(
  { lastMessagePreviewSource: source, lastMessagePreview }: AgentStatusSummary,
  texts: Texts,
) {
  if (!source) return lastMessagePreview ?? '';
  if (source.kind !== 'message_text') return entryPreviewText(source, texts);
  return markdownToPlainText(localizeTrailingCards(source.text, source.copy, texts), MARKDOWN_READ_LENGTH)
    .text;
}

/** A control character or half a surrogate pair would make the bus refuse the whole message. */
function oneLine(text: string, maxLength: number): string {
  const line = text.replaceAll(/[\s\p{Cc}]+/gu, ' ').trim();
  if (line.length <= maxLength) return line.toWellFormed();
  return `${textStart(line, maxLength - 1)
    .trimEnd()
    .toWellFormed()}…`;
}
