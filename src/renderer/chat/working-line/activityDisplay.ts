import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import {
  activityRecordOf,
  type ActivityWording,
  formatActivityText,
} from '../../client/roster/activityText.ts';
import { text } from './messages.ts';

/** Activities can change many times a second, and each must stand long enough to be read. */
export const LEAST_SHOWN_MS = 800;

export interface ActivityDisplay {
  shown: AgentActivity | null;
  shownAtMs: number;
  queued: { activity: AgentActivity | null } | null;
  /** Picks among an activity's phrasings. */
  phraseDraw: number;
}

export const NO_ACTIVITY_DISPLAY: ActivityDisplay = {
  shown: null,
  shownAtMs: 0,
  queued: null,
  phraseDraw: 0,
};

interface ActivityOptions {
  /** The Bot's own words for what it does are shown. */
  isAgentStatusOn?: boolean;
}

function isSame(
  a: AgentActivity | null,
  b: AgentActivity | null,
  { isAgentStatusOn }: ActivityOptions,
): boolean {
  if (!a || !b) return a === b;
  const saysOtherwise = isAgentStatusOn && a.detail && b.detail && a.detail !== b.detail;
  return a.kind === b.kind && a.tool === b.tool && a.target === b.target && !saysOtherwise;
}

/** A second report of the same activity replaces the first only if it says more. */
const isPreferred = (known: AgentActivity | null, next: AgentActivity | null) =>
  structuralEquals(known, next) || Boolean(known?.detail && !next?.detail);

export function nextActivityDisplay(
  state: ActivityDisplay,
  activity: AgentActivity | null,
  nowMs: number,
  random: () => number = Math.random,
  options: ActivityOptions = {},
): ActivityDisplay {
  const { shown, queued } = state;
  if (isSame(shown, activity, options)) {
    const kept = isPreferred(shown, activity) ? shown : activity;
    return kept === shown && !queued ? state : { ...state, shown: kept, queued: null };
  }
  if (!shown || nowMs - state.shownAtMs >= LEAST_SHOWN_MS) {
    const phraseDraw = options.isAgentStatusOn ? state.phraseDraw : random();
    return { shown: activity, shownAtMs: nowMs, queued: null, phraseDraw };
  }
  const isWaiting =
    queued && isSame(queued.activity, activity, options) && isPreferred(queued.activity, activity);
  return isWaiting ? state : { ...state, queued: { activity } };
}

export interface ActivityStatusFacts extends ActivityWording {
  activity: AgentActivity | null;
  /** The Bots at work. */
  members: readonly NamedBot[];
  readers: readonly NamedBot[];
  mode: 'working' | 'typing';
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

export function activityStatusTextOf(texts: Texts, facts: ActivityStatusFacts): string {
  const { activity, members, readers, mode, phraseDraw } = facts;
  const reading = phraseAbout(texts, text.reading, readers);
  const status = activity
    ? formatActivityText(activityRecordOf(activity, facts), phraseDraw)
    : phraseAbout(texts, text[mode], members);
  if (activity && !reading) return status ?? '';
  const line = status && reading ? texts.say(text.statusAndReading, { status, reading }) : status || reading;
  return line ? texts.say(text.ongoing, { status: line }) : '';
}
