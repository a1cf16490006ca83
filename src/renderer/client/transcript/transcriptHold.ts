import { createCell } from '../../../foundation/resources/cell.ts';
import { createTranscriptHold, type TranscriptHold, type TranscriptHoldDeps } from './baseHold.ts';

export type HoldCause = 'none' | 'devHold' | 'restoredTranscript';

export interface TranscriptHoldWithDevHold extends TranscriptHold {
  causeFor(agentId: string | null | undefined): HoldCause;
  /** Lets a developer look at the held state for as long as they like. */
  holdForDev(isHeld: boolean): void;
}

/** Holds a conversation that still shows the rows of the last run. */
export function createTranscriptHoldWithDevHold(
  deps: Omit<TranscriptHoldDeps, 'holds'>,
): TranscriptHoldWithDevHold {
  const devHold = createCell(false, { name: 'transcript-dev-hold' });
  const base = createTranscriptHold({
    ...deps,
    holds: (snapshot) => devHold.get() || snapshot.isShowingRestoredTranscript,
    watch: [...deps.watch, devHold],
  });
  return {
    snapshots: {
      get: base.snapshots.get,
      subscribe(fn) {
        const stops = [base.snapshots.subscribe(fn), devHold.subscribe(fn)];
        return () => stops.forEach((stop) => stop());
      },
    },
    causeFor(agentId) {
      if (!agentId || agentId !== base.snapshots.get().agentId) return 'none';
      return devHold.get() ? 'devHold' : 'restoredTranscript';
    },
    holdForDev: (isHeld) => devHold.set(isHeld),
    dispose: base.dispose,
  };
}
