export type ParkState =
  /** The user needs the box now. */
  | 'live'
  /** The box runs, although nobody here has asked for it. */
  | 'following'
  | 'parked'
  /** The user is away, and the box was last seen running. */
  | 'away'
  | 'away-parked';

export type BoxRunState = 'absent' | 'hibernated' | 'running' | 'starting' | 'unknown';

export type ParkInput =
  { kind: 'demand'; mode: 'wake' | 'hold' | 'release' } | { kind: 'observation'; result: BoxRunState };

const isAsleep = (result: BoxRunState) => result === 'hibernated' || result === 'absent';

export function nextParkState(state: ParkState, input: ParkInput): ParkState {
  const wasAsleep = state === 'parked' || state === 'away-parked';
  if (input.kind === 'demand') {
    if (input.mode === 'wake') return 'live';
    if (input.mode === 'hold') return wasAsleep ? 'away-parked' : 'away';
    return wasAsleep ? 'parked' : 'following';
  }
  const { result } = input;
  switch (state) {
    case 'live':
      return 'live';
    case 'away':
    case 'away-parked':
      return isAsleep(result) ? 'away-parked' : 'away';
    case 'parked':
      return result === 'running' ? 'following' : 'parked';
    case 'following':
      return isAsleep(result) ? 'parked' : 'following';
  }
}
