import type { ForeverBoxStatus } from '../../../contracts/coordinator/foreverBox.ts';
import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { ForeverBoxSnapshot } from './forever-box/boxRecord.ts';

export type BotComputerStatus = 'asleep' | 'waking' | 'awake' | 'offline' | 'unreachable' | 'loading';

const BOX_PHASES = ['local', 'starting', 'pulling', 'running', 'off'] as const;
/** `local`: the Bot's computer is this device. */
export type BoxPhase = (typeof BOX_PHASES)[number];

export interface BoxStatusInput {
  phase: BoxPhase;
  pullPercent: number | null;
  /** The one that the view shows, which may lag behind the live one. */
  hostPhase: BoxHostPhase;
  liveHostPhase: BoxHostPhase;
  isHostUnreachable: boolean;
  isStatusUnavailable: boolean;
  isStatusKnown: boolean;
  isWakeFailed: boolean;
  isWakePending: boolean;
}

export const isComingUp = (phase: BoxHostPhase): boolean => phase === 'waking';

export function boxPhaseOf(status: ForeverBoxStatus | null): BoxPhase {
  if (status?.pull && status.state !== 'running') return 'pulling';
  return isOneOf(BOX_PHASES, status?.state) ? status.state : 'off';
}

export function boxStatusInputOf(
  box: ForeverBoxSnapshot,
  { hostPhase, isHostUnreachable }: Pick<BoxStatusInput, 'hostPhase' | 'isHostUnreachable'>,
): BoxStatusInput {
  const phase = boxPhaseOf(box.status);
  return {
    phase: phase === 'off' && box.isEnsureStarting ? 'starting' : phase,
    pullPercent: box.status?.pull?.percent ?? null,
    hostPhase,
    liveHostPhase: hostPhase,
    isHostUnreachable,
    isStatusUnavailable: box.readState === 'error' && !box.isEnsureStarting,
    isStatusKnown: box.readState === 'known',
    isWakeFailed: box.personWakeOutcome === 'failed',
    isWakePending: box.personWakeOutcome === 'pending',
  };
}

export function boxStatusOf(input: BoxStatusInput): BotComputerStatus {
  const { phase, hostPhase } = input;
  if (input.isHostUnreachable && phase !== 'local') return 'unreachable';
  if (input.isStatusUnavailable || input.isWakeFailed) return 'offline';
  if (phase === 'local') return 'awake';
  if (hostPhase === 'asleep' || hostPhase === 'away') return 'asleep';
  if (phase === 'starting' || phase === 'pulling' || isComingUp(hostPhase)) return 'waking';
  if (!input.isStatusKnown && phase === 'off') return 'loading';
  return phase === 'running' ? 'awake' : 'asleep';
}
