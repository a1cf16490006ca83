import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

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
