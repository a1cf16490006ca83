import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { AgentRow } from './agentRow.ts';
import type { RosterReader } from './rosterStore.ts';

/** `agents`: those that go on working. */
export type InterruptOutcome =
  { status: 'stopped' } | { status: 'failed' | 'timed-out'; agents: readonly AgentRow[] };

export interface InterruptDeps {
  roster: Pick<RosterReader, 'snapshots'>;
  source: Pick<CoordinatorSource, 'interruptAgentRun'>;
  clock: Clock;
}

/** A teammate's Bot works on another computer. */
export const workingAgentsOf = (rows: readonly AgentRow[]): AgentRow[] =>
  rows.filter(({ isRunning, viewerIsOwner }) => isRunning && viewerIsOwner !== false);

export async function interruptAllAgentRuns(
  { roster, source, clock }: InterruptDeps,
  { timeoutMs = 15_000 } = {},
): Promise<InterruptOutcome> {
  const working = () => workingAgentsOf(roster.snapshots.get().agents.rows);
  const stop = ({ id, runningSessionIds = [] }: AgentRow) =>
    runningSessionIds.length === 0
      ? source.interruptAgentRun({ id })
      : Promise.all(runningSessionIds.map((sessionId) => source.interruptAgentRun({ id, sessionId })));
  const asked = working();
  const results = await Promise.allSettled(asked.map(stop));
  const failed = asked.filter((_, index) => results[index]?.status === 'rejected');
  if (failed.length > 0) return { status: 'failed', agents: failed };

  const { promise, resolve } = Promise.withResolvers<InterruptOutcome>();
  const look = () => {
    if (working().length === 0) resolve({ status: 'stopped' });
  };
  const timer = createDelayPolicy({ name: 'interrupt-all-runs', delayMs: timeoutMs, clock }).arm(() =>
    resolve({ status: 'timed-out', agents: working() }),
  );
  const unsubscribe = roster.snapshots.subscribe(look);
  look();
  return promise.finally(() => {
    timer.dispose();
    unsubscribe();
  });
}
