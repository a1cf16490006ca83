import type { startupTimelineFields } from '../startup/timelineLegs.ts';
import type { SignalOf } from './signals.ts';

/** The start, and how long its legs took. Without the page's own leg, the user was still looking at an empty window. */
export const startupSignalOf = (fields: ReturnType<typeof startupTimelineFields>): SignalOf<'startup'> => ({
  kind: 'startup',
  outcome: fields.renderer === null ? 'partial' : 'complete',
  phases: Object.fromEntries(Object.entries(fields).filter(([, durationMs]) => durationMs !== null)),
});
