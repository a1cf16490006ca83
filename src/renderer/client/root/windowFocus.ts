import type { Clock } from '../../../foundation/clock.ts';
import type { ClientModule } from '../clientModule.ts';
import { portsNamed } from './callPorts.ts';

/** What was read this shortly before the user came back is still good. */
const LOOK_BACK_MS = 30_000;
const FULL_CATCH_UP_MS = 60_000;

/** Brings the stores up to date when the user comes back to the window. */
export interface FocusCatchUp {
  handleWindowFocus(): void;
  noteTeamChanged(): void;
}

export function createFocusCatchUp(deps: {
  modules: readonly ClientModule<object>[];
  clock: Clock;
  isActive(): boolean;
  isGateOn(gate: string): boolean;
}): FocusCatchUp {
  const { modules, clock, isActive, isGateOn } = deps;
  let teamChangedAt = -Infinity;
  let caughtUpAt = -Infinity;
  return {
    noteTeamChanged() {
      teamChangedAt = clock.monotonicNow();
    },
    handleWindowFocus() {
      if (!isActive()) return;
      const now = clock.monotonicNow();
      // What the switch to another team has just read needn't be read again.
      const sinceMs = Math.max(now - LOOK_BACK_MS, teamChangedAt);
      for (const note of portsNamed(modules, 'noteEveryFocus')) note({ sinceMs });
      for (const heal of portsNamed(modules, 'healFailedReads')) heal();
      if (!isGateOn('tamb_focus_staleness_catch_up') || now - caughtUpAt < FULL_CATCH_UP_MS) return;
      caughtUpAt = now;
      for (const { lifecycle } of modules) lifecycle.noteWindowFocus?.();
    },
  };
}
