import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import {
  activityRecordOf,
  type ActivityWording,
  formatActivityText,
} from '../../client/roster/activityText.ts';
import { text } from './messages.ts';

export interface WorkingLineFacts extends ActivityWording {
  activity: AgentActivity | null;
  /** The Bots at work. */
  members: readonly NamedBot[];
  readers: readonly NamedBot[];
  mode: 'working' | 'typing' | 'retrying';
  phraseDraw: number;
}

function phraseAbout({ say, locale }: Texts, id: MessageId, who: readonly NamedBot[]): string | null {
  const [first] = who;
  if (!first) return null;
  const names =
    who.length > 3
      ? say(text.namesAndMore, { first: first.name, count: who.length - 1 })
      : listStylesOf(locale).primary.join(who.map(({ name }) => name));
  return say(id, { names, count: who.length });
}

export function activityStatusTextOf(texts: Texts, facts: WorkingLineFacts): string {
  const { activity, members, readers, mode, phraseDraw } = facts;
  const reading = phraseAbout(texts, text.reading, readers);
  const status = activity
    ? formatActivityText(activityRecordOf(activity, facts), phraseDraw)
    : phraseAbout(texts, text[mode], members);
  if (activity && !reading) return status ?? '';
  const line = status && reading ? texts.say(text.statusAndReading, { status, reading }) : status || reading;
  return line ? texts.say(text.ongoing, { status: line }) : '';
}
