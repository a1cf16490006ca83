import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import type { ClientPresence } from './clientPresence.ts';
import type { ViewedAgents } from './viewedAgents.ts';

/** Tells the backend when the user comes to the app and when they leave it, so that it can ready their box. */
export interface ForegroundReports {
  noteAttentionMoved(): void;
  /** The next account's reports begin anew. */
  noteAccountDeparted(): void;
}

export function createForegroundReports({
  presence,
  viewedAgents,
  isInFront,
  isSignedIn,
  clock,
}: {
  presence: Pick<ClientPresence, 'report'>;
  viewedAgents: Pick<ViewedAgents, 'viewNow'>;
  isInFront(): boolean;
  isSignedIn(): Promise<boolean>;
  clock: Clock;
}): ForegroundReports {
  /** Null once a report has got lost: whatever comes next is news then. */
  let wasInFront: boolean | null = false;
  const tell = async () => {
    const isNow = isInFront();
    if (isNow === wasInFront || !(await isSignedIn())) return;
    wasInFront = isNow;
    try {
      await presence.report({
        ...viewedAgents.viewNow(),
        intent: isNow ? 'app_foreground' : 'app_background',
      });
    } catch (error) {
      // A computer that wakes up has no network yet. The report goes out once that is back.
      if (wasInFront === isNow) wasInFront = null;
      throw error;
    }
  };
  // The focus is nowhere for a moment while it goes from one window to the next.
  const settled = createDebouncePolicy({ name: 'app-foreground', delayMs: 1_000, clock }).wrap(() => {
    tell().catch((error: unknown) => reportDesktopEdgeFailure('client-presence', 'foreground', error));
  });
  return {
    noteAttentionMoved: settled,
    noteAccountDeparted() {
      wasInFront = false;
    },
  };
}
