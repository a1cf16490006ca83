import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';
import {
  settleTurnBaseline,
  stepTurnBaseline,
  type TurnAnnouncement,
  type TurnBaseline,
  type TurnObservation,
} from './turnBaseline.ts';

type ReadNow = () => TurnObservation | null;

export interface TurnAnnouncer {
  /** Null: no Bot is watched. */
  observe(observation: TurnObservation | null, readNow?: ReadNow): TurnAnnouncement | null;
}

export interface TurnAnnouncerDeps {
  /** A reply may land a moment after the run has ended. */
  settleGraceMs: number;
  clock: Clock;
  onSettled(agentId: string, kind: TurnAnnouncement): void;
}

export function createTurnAnnouncer({ settleGraceMs, clock, onSettled }: TurnAnnouncerDeps): TurnAnnouncer {
  const gracePolicy = createKeyedTtlPolicy({ name: 'turn-announce-settle', ttlMs: settleGraceMs, clock });
  const baselines = new Map<string, TurnBaseline>();
  let watch: { last: TurnObservation; readNow: ReadNow | undefined } | null = null;
  let grace: Handle | null = null;

  const endGrace = () => {
    grace?.dispose();
    grace = null;
  };
  const settle = (agentId: string) => {
    grace = null;
    const stored = baselines.get(agentId);
    if (!watch || !stored) return;
    const { baseline, kind } = settleTurnBaseline(stored, watch.readNow?.() ?? watch.last);
    baselines.set(agentId, baseline);
    if (kind) onSettled(agentId, kind);
  };

  return {
    observe(observation, readNow) {
      if (observation?.agentId !== watch?.last.agentId) endGrace();
      watch = observation && { last: observation, readNow };
      if (!observation) return null;
      const { agentId } = observation;
      const { baseline, kind } = stepTurnBaseline(baselines.get(agentId), observation);
      baselines.set(agentId, baseline);
      if (baseline.phase === 'settling') grace ??= gracePolicy.arm(agentId, () => settle(agentId));
      else endGrace();
      return kind;
    },
  };
}
