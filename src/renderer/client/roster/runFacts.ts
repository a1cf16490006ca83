import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { RosterSnapshot } from './rosterSnapshot.ts';

/** One fact for each Bot, drawn from how its row changes. */
export interface RunFactStore<Fact> {
  snapshots: CellView<ReadonlyMap<string, Fact>>;
  reset(): void;
  dispose(): void;
}

export interface RunFactDeps {
  roster: CellView<Pick<RosterSnapshot, 'agents' | 'agentsById' | 'hasCompleteRoster'>>;
  clock: Clock;
}

/** Brings the facts up to date with the roster. It may remember earlier passes. */
type Pass<Fact> = (facts: Map<string, Fact>, roster: ReturnType<RunFactDeps['roster']['get']>) => void;

function followRoster<Fact>(
  name: string,
  { roster }: RunFactDeps,
  createPass: () => Pass<Fact>,
): RunFactStore<Fact> {
  const snapshots = createCell<ReadonlyMap<string, Fact>>(new Map(), { name });
  let pass = createPass();
  const run = (facts: Map<string, Fact>) => {
    pass(facts, roster.get());
    snapshots.set(facts);
  };
  run(new Map());
  return {
    snapshots,
    reset() {
      pass = createPass();
      run(new Map());
    },
    dispose: roster.subscribe(() => run(new Map(snapshots.get()))),
  };
}

const KEPT_NONCES = 32;

/** The prompts whose turns were seen to end, oldest first. A row names only the last one. */
export const createSettledNonces = (deps: RunFactDeps): RunFactStore<readonly string[]> =>
  followRoster('settled-nonces', deps, () => (nonces, { agents }) => {
    for (const { id, lastTurnSettlement } of agents.rows) {
      const nonce = lastTurnSettlement?.clientNonce;
      const known = nonces.get(id);
      if (nonce && !known?.includes(nonce)) nonces.set(id, [...(known ?? []), nonce].slice(-KEPT_NONCES));
    }
  });

export const createCompletedRunCounts = (deps: RunFactDeps): RunFactStore<number> =>
  followRoster('completed-runs', deps, () => {
    // A Bot that vanishes while it runs stays in here, and counts when it comes back idle.
    const running = new Set<string>();
    return (counts, { agents }) => {
      for (const { id, isRunning } of agents.rows) {
        if (isRunning) running.add(id);
        else if (running.delete(id)) counts.set(id, (counts.get(id) ?? 0) + 1);
      }
    };
  });

/** The Bot was at work before the roster was known, so nobody saw it begin. */
const ALREADY_RUNNING = 'already-running';
export type RunningSince = number | typeof ALREADY_RUNNING;

export const createRunningSince = (deps: RunFactDeps): RunFactStore<RunningSince> =>
  followRoster('running-since', deps, () => (stamps, { agents, agentsById, hasCompleteRoster }) => {
    for (const id of stamps.keys()) if (!agentsById.get(id)?.isRunning) stamps.delete(id);
    for (const { id, isRunning } of agents.rows)
      if (isRunning && !stamps.has(id))
        stamps.set(id, hasCompleteRoster ? deps.clock.now() : ALREADY_RUNNING);
  });
