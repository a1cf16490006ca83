import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';

type Report = ArgsOf<'reportAgentLoad'>;

export interface LoadFacts extends Pick<Report, 'cold' | 'stale' | 'session' | 'boxState'> {
  /** Whether the conversation is read before it can be used. */
  expectsRpc: boolean;
}

interface Load {
  agentId: string;
  facts: LoadFacts;
  selectedAt: number;
  /** The read that counts. One that was begun earlier for the same Bot may still come back. */
  flight: number | null;
  readStart: number | null;
  readEnd: number | null;
  interactiveAt: number | null;
}

/** How long it takes from the choice of a Bot until its conversation can be used, and where the time goes. */
export function createOpenThreadTiming({ emit, clock }: { emit(report: Report): void; clock: Clock }) {
  const flights = new Map<string, number>();
  let lastFlight = 0;
  let load: Load | null = null;

  const finish = (outcome: Report['outcome'], endedAt: number) => {
    if (!load) return;
    const { facts, selectedAt, readStart, readEnd } = load;
    const { cold, stale, session, boxState } = facts;
    load = null;
    const lasted = (from: number, to: number) => Math.max(0, Math.round(to - from));
    emit({
      durationMs: lasted(selectedAt, endedAt),
      ...(readStart !== null && { queueMs: lasted(selectedAt, readStart) }),
      ...(readStart !== null && readEnd !== null && { openRpcMs: lasted(readStart, readEnd) }),
      ...(readEnd !== null && { renderMs: lasted(readEnd, endedAt) }),
      cold,
      ...(!cold && stale && { stale }),
      session,
      boxState: boxState || 'unknown',
      outcome,
    });
  };
  const finishIfReady = () => {
    if (load?.interactiveAt == null || (load.facts.expectsRpc && load.readEnd === null)) return;
    finish('ready', load.interactiveAt);
  };

  return {
    beginLoad(agentId: string, facts: LoadFacts) {
      if (load?.agentId === agentId) return;
      const now = clock.monotonicNow();
      finish('superseded', now);
      load = {
        agentId,
        facts,
        selectedAt: now,
        flight: flights.get(agentId) ?? null,
        readStart: null,
        readEnd: null,
        interactiveAt: null,
      };
    },
    markOpenRpcStart(agentId: string): number {
      flights.set(agentId, ++lastFlight);
      if (load?.agentId === agentId) {
        load.readStart ??= clock.monotonicNow();
        load.readEnd = null;
        load.flight = lastFlight;
      }
      return lastFlight;
    },
    markOpenRpcEnd(agentId: string, flight: number) {
      if (flights.get(agentId) === flight) flights.delete(agentId);
      if (load?.agentId !== agentId || load.flight !== flight) return;
      load.readEnd = clock.monotonicNow();
      finishIfReady();
    },
    markInteractive(agentId: string) {
      if (load?.agentId !== agentId) return;
      load.interactiveAt ??= clock.monotonicNow();
      finishIfReady();
    },
    markFailed(agentId: string, flight: number) {
      if (flights.get(agentId) === flight) flights.delete(agentId);
      if (load?.agentId === agentId && load.flight === flight) finish('failed', clock.monotonicNow());
    },
    reset() {
      load = null;
      flights.clear();
    },
  };
}
