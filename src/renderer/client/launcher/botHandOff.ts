import { type Clock, realClock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';

export interface HandOff<Place> {
  agentId: string;
  from: Place;
  target: Place | null;
  /** The target has stopped moving, so the Bot may go there. */
  isReleased: boolean;
}

export interface BotHandOff<Place> {
  snapshots: CellView<HandOff<Place> | null>;
  begin(agentId: string, from: Place): void;
  noteTarget(agentId: string, target: Place): void;
  land(agentId: string): void;
  dispose(): void;
}

const TARGET_SETTLE_MS = 250;
const LANDING_SAFETY_MS = 4_000;

/** Follows one Bot from where it was made to where it lands, and lets go of it if it never does. */
export function createBotHandOff<Place>(clock: Clock = realClock): BotHandOff<Place> {
  const state = createCell<HandOff<Place> | null>(null, { name: 'bot-hand-off' });
  const after = (name: string, delayMs: number, step: (agentId: string) => void) =>
    createDebouncePolicy({ name, delayMs, clock }).wrap(step);

  const land = (agentId: string) => {
    if (state.get()?.agentId === agentId) state.set(null);
  };
  const dropLater = after('bot-hand-off-landing-safety', LANDING_SAFETY_MS, land);
  const releaseLater = after('bot-hand-off-target-settle', TARGET_SETTLE_MS, (agentId) => {
    const handOff = state.get();
    if (handOff?.agentId !== agentId || handOff.isReleased) return;
    state.set({ ...handOff, isReleased: true });
    dropLater(agentId);
  });

  return {
    snapshots: state,
    begin(agentId, from) {
      state.set({ agentId, from, target: null, isReleased: false });
      dropLater(agentId);
    },
    noteTarget(agentId, target) {
      const handOff = state.get();
      if (handOff?.agentId !== agentId || structuralEquals(handOff.target, target)) return;
      state.set({ ...handOff, target });
      if (!handOff.isReleased) releaseLater(agentId);
    },
    land,
    dispose() {
      dropLater.dispose();
      releaseLater.dispose();
      state.set(null);
    },
  };
}
