import type { TurnSettlement } from '../../../../contracts/coordinator/serverAgentState.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { serviceClock } from '../../../platform/timing/serviceClock.ts';
import { useDeadlineRerender } from '../../../platform/timing/useDeadlineRerender.ts';

export type WorkState = 'working' | 'done' | 'idle';

interface TurnFacts {
  isRunning: boolean;
  lastTurnSettlement?: TurnSettlement;
}

const DONE_SHOWS_MS = 3000;

const deadlineOf = (facts: TurnFacts | undefined) =>
  facts?.lastTurnSettlement?.outcome === 'completed'
    ? facts.lastTurnSettlement.settledAtMs + DONE_SHOWS_MS
    : null;

/** A turn that has gone well shows as done for a moment. The open chat may hear of it before the roster. */
export function useTurnSettlementStatus(
  rosterAgent: TurnFacts,
  surfaceFacts?: TurnFacts,
  clock: Clock = serviceClock,
): WorkState {
  const isDoneInRoster = useDeadlineRerender(deadlineOf(rosterAgent), clock);
  const isDoneOnSurface = useDeadlineRerender(deadlineOf(surfaceFacts), clock);
  if (rosterAgent.isRunning || surfaceFacts?.isRunning) return 'working';
  return isDoneInRoster || isDoneOnSurface ? 'done' : 'idle';
}
