import type { Routine } from '../../../contracts/coordinator/routine.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { listenersOf, type Trigger } from '../../../foundation/model/schedules/routineTimes.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { describeSchedule, type Viewpoint } from '../schedule/describeSchedule.ts';
import { EVENT_PHRASES } from './eventPhrases.ts';
import { text } from './messages.ts';

const textIn = (value: unknown) => (typeof value === 'string' ? value : '');
const textsIn = (value: unknown) => (isStringArray(value) ? value : []);
const anyOf = ({ locale }: Texts, items: string[]) =>
  new Intl.ListFormat(locale, { type: 'disjunction' }).format(items);

/** A trigger that this version has no words for keeps the description that came with it. */
export function describeRoutineTrigger(
  texts: Texts,
  routine: Pick<Routine, 'trigger' | 'triggerDescription'>,
  viewer: Viewpoint,
): string {
  const lines = listenersOf(routine).map((trigger) => describeListener(texts, trigger, viewer));
  return lines.length === 0 || lines.includes(null) ? routine.triggerDescription : lines.join(' · ');
}

function describeListener(texts: Texts, trigger: Trigger, viewer: Viewpoint): string | null {
  const { type } = trigger;
  switch (type) {
    case 'cron':
      return describeSchedule(texts, textIn(trigger.schedule), viewer, { isOnce: trigger.once === true });
    case 'slack':
      return describeSlack(texts, trigger);
    case 'github':
      return describeGitHub(texts, trigger);
    case 'stellun':
      return texts.say(text.stellun, { 0: textIn(trigger.repo) });
    case 'microsoftTeams':
      return texts.say(trigger.messageContains ? text.teamsMatching : text.teams, {
        0: textIn(trigger.messageContains),
      });
    case 'linear':
    case 'sentry':
    case 'pagerduty': {
      const phrase = EVENT_PHRASES[type].get(
        isUnknownRecord(trigger.event) ? trigger.event.case : trigger.event,
      );
      return phrase ? texts.say(text.when, { event: texts.say(phrase) }) : null;
    }
    case 'email':
      return describeEmail(texts, trigger);
    case 'webhook':
      return texts.say(text.webhook);
    case 'event_source':
      return textIn(trigger.description) || null;
    default:
      return null;
  }
}

function describeSlack(texts: Texts, trigger: Trigger): string | null {
  const channel = textIn(trigger.channel);
  const scope = texts.say(channel === '' || channel === '*' ? text.anywhere : text.inChannel, { channel });
  const match = isUnknownRecord(trigger.match) ? trigger.match : {};
  if (match.kind === 'mention') return texts.say(text.mentioned, { scope });
  if (match.kind === 'keyword') return texts.say(text.keyword, { 0: textIn(match.keyword), scope });
  if (match.kind === 'message') return texts.say(text.anyMessage, { scope });
  if (match.kind !== 'reaction') return null;
  const names = anyOf(
    texts,
    textsIn(match.emoji).map((name) => `:${name}:`),
  );
  if (match.bySelf === true) return texts.say(names ? text.youReactWith : text.youReact, { names, scope });
  return texts.say(names ? text.reactionWith : text.reaction, { names, scope });
}

function describeGitHub(texts: Texts, trigger: Trigger): string | null {
  const branch = textIn(trigger.ciBranch);
  const events: string[] = [];
  for (const event of textsIn(trigger.events)) {
    const known = EVENT_PHRASES.github.get(event);
    if (!known) return null;
    const phrase = texts.say(known);
    events.push(branch && event.startsWith('ci-') ? texts.say(text.onBranch, { phrase, branch }) : phrase);
  }
  if (events.length === 0) return null;
  const base = texts.say(text.github, { events: anyOf(texts, events), 0: textIn(trigger.repo) });
  const logins = anyOf(
    texts,
    textsIn(trigger.userAllowlist).map((login) => login.replace(/^@?/, '@')),
  );
  return logins ? texts.say(text.byLogins, { base, logins }) : base;
}

function describeEmail(texts: Texts, trigger: Trigger): string | null {
  const inbox = textIn(trigger.inbox);
  if (inbox === '') return null;
  const senders = anyOf(texts, textsIn(trigger.senders));
  const isOpen = trigger.allowsUnauthenticated === true;
  return senders
    ? texts.say(isOpen ? text.emailFromOpen : text.emailFrom, { inbox, senders })
    : texts.say(isOpen ? text.emailOpen : text.email, { 0: inbox });
}
