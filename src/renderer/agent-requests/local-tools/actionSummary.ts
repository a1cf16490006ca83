import type { LocalToolAction } from '../../../foundation/local-tools/actions.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SettledOutcome } from '../../chat/answers/SettledLine.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { text } from './messages.ts';

const SUMMARIES: Record<LocalToolAction, { plain: MessageId; named?: MessageId } | null> = {
  'run-command': null,
  'send-input': { plain: text.sendInput },
  'read-file': { plain: text.readFile, named: text.readTarget },
  'read-ai-tool-setup': { plain: text.readFile, named: text.readTarget },
  'list-directory': { plain: text.listFolder, named: text.listTarget },
  'write-file': { plain: text.writeFile, named: text.writeTarget },
  'read-messages': { plain: text.readMessages },
  'send-imessage': { plain: text.sendMessage },
  'use-app': { plain: text.useApp },
  'run-phone-tool': { plain: text.usePhoneTool },
  'send-mail': { plain: text.sendMail },
};

export const oneLineOf = (words = ''): string => words.replace(/\s+/g, ' ').trim();

/** The line under the title, with what a Bot could hide in it made visible. A command speaks for itself. */
export function localToolActionSummary(
  say: Texts['say'],
  ask: Pick<LocalToolPermissionAsk, 'action' | 'target' | 'description'>,
): string | undefined {
  const description = oneLineOf(ask.description);
  if (description) return visibleLineOf(description.replace(/(?<![.!?])[.!?]+$/, ''));
  const summary = SUMMARIES[ask.action];
  const target = oneLineOf(ask.target);
  if (!summary) return undefined;
  return target && summary.named ? say(summary.named, { target: visibleLineOf(target) }) : say(summary.plain);
}

const STATUSES = new Map<string, { label: MessageId; outcome: SettledOutcome }>([
  ['approved', { label: text.approved, outcome: 'granted' }],
  ['always', { label: text.always, outcome: 'granted' }],
  ['denied', { label: text.denied, outcome: 'refused' }],
  ['never', { label: text.never, outcome: 'refused' }],
  ['expired', { label: text.expired, outcome: 'closed' }],
]);

/** How a settled ask is shown. */
export const settledStatusOf = (status: string): { label: MessageId; outcome: SettledOutcome } =>
  STATUSES.get(status) ?? { label: text.closed, outcome: 'closed' };
