import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { isStringArray, isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { text } from './messages.ts';

export type SystemEvent = EntryOfKind<'event'>['event'];

const verbs = new Map<unknown, MessageId>([
  ['created', text.created],
  ['updated', text.updated],
  ['deleted', text.deleted],
  ['disabled', text.paused],
  ['enabled', text.resumed],
]);

export const routineVerbOf = ({ say }: Pick<Texts, 'say'>, action: unknown): string =>
  say(verbs.get(action) ?? text.changed);

/** Only an event's type is checked on its way here. */
const wordsOf = (value: unknown) => (typeof value === 'string' ? value : '');

export function systemEventTextOf(texts: Pick<Texts, 'say'>, event: SystemEvent): string {
  const { say } = texts;
  const about = (id: MessageId, who: unknown) =>
    say(id, { name: (isUnknownRecord(who) && wordsOf(who.name)) || say(text.someone) });
  switch (event.type) {
    case 'name-changed':
      return say(text.renamed, { 0: wordsOf(event.to) });
    case 'channel-connected':
      return say(text.channelConnected, { 0: wordsOf(event.label) });
    case 'channel-disconnected':
      return say(text.channelDisconnected, { 0: wordsOf(event.label) });
    case 'automation-changed':
      return say(text.routineChanged, {
        verb: routineVerbOf(texts, event.action),
        automationName: wordsOf(event.automationName),
      });
    case 'task-changed':
      return wordsOf(event.taskName);
    case 'cloud-agent-launched':
      return wordsOf(event.title) || say(text.someEvent);
    case 'team-shared':
    case 'team-bot-publish':
      return say(text.someEvent);
    case 'person-added':
      return about(text.personAdded, event.person);
    case 'person-removed':
      return about(text.personRemoved, event.person);
    case 'person-left':
      return about(text.personLeft, event.person);
    case 'bot-added':
      return about(text.botAdded, event.bot);
    case 'bot-removed':
      return about(text.botRemoved, event.bot);
    case 'dev-event': {
      const tags = isStringArray(event.tags) ? event.tags : [];
      return `[${[wordsOf(event.channel), ...tags].join(' · ')}] ${wordsOf(event.text)}`;
    }
    case 'desktop-goal':
      return say(text.goal);
    default:
      return wordsOf(event.description) || say(text.someEvent);
  }
}
