import type { Clock } from '../../../foundation/clock.ts';
import type { FeatureGates } from '../../accounts/backend/backendAccess.ts';
import { type BoxRunState, nextParkState, type ParkInput, type ParkState } from './parkState.ts';

/** Decides whether the box is wanted, by what the user does at this computer. */
export interface AwayPark {
  state(): ParkState;
  isLive(): boolean;
  /** The box sleeps, and nobody here wants it awake. */
  keepsBoxAsleep(): boolean;
  /** Whether the user has been away in this run. The box's address may be out of date then. */
  hasBeenAway(): boolean;
  /** The box sleeps until somebody does something that needs it. */
  parksUntilNeeded(): boolean;
  /** What the backend hears of the user's presence. */
  parkMode(): 'off' | 'away' | 'present';
  refresh(): void;
  observe(result: BoxRunState): void;
  noteNeed(): void;
  noteComputerOpen(isOpen: boolean): void;
  /** For the next account, whose box nobody has needed yet. */
  begin(box: { isEmpty: boolean }): void;
}

/** What can be told of the person at this computer. */
export interface UserSigns {
  isWindowFocused(): boolean;
  readScreenLock(): boolean;
  systemIdleMs(): number;
}

export interface AwayParkDeps extends UserSigns {
  gates: Pick<FeatureGates, 'checkFeatureGate'>;
  onChanged(next: ParkState, previous: ParkState): void;
  clock: Clock;
}

const AWAY_PARK_GATE = 'tamb_away_park';
const PRESENT_PARK_GATE = 'tamb_present_park';

const AWAY_AFTER_MS = 15 * 60_000;
/** How long a use of the box keeps it running, since it will probably be needed again. */
const NEED_HOLDS_MS = 10 * 60_000;

export function createAwayPark(deps: AwayParkDeps): AwayPark {
  const { clock } = deps;
  let state: ParkState = 'live';
  let hasBeenAway = false;
  let neededUntil = Number.NEGATIVE_INFINITY;
  let isComputerOpen = false;

  const isGateOn = (name: string) => deps.gates.checkFeatureGate(name, { disableExposureLog: true });
  const isIdle = () => deps.systemIdleMs() >= AWAY_AFTER_MS;
  const isHeld = () => isGateOn(AWAY_PARK_GATE) && (deps.readScreenLock() || isIdle());
  const parksUntilNeeded = () => isGateOn(PRESENT_PARK_GATE);

  const isNeeded = () => {
    const now = clock.monotonicNow();
    const isWorking = now < neededUntil && deps.isWindowFocused() && !isIdle();
    if (isWorking || isComputerOpen) neededUntil = now + NEED_HOLDS_MS;
    return now < neededUntil;
  };
  const take = (input: ParkInput) => {
    const previous = state;
    state = nextParkState(previous, input);
    if (state === previous) return;
    hasBeenAway ||= state === 'away' || state === 'away-parked';
    deps.onChanged(state, previous);
  };
  const refresh = () => {
    const isWanted = !parksUntilNeeded() || isNeeded();
    take({ kind: 'demand', mode: isHeld() ? 'hold' : isWanted ? 'wake' : 'release' });
  };

  return {
    state: () => state,
    isLive: () => state === 'live',
    keepsBoxAsleep: () => state === 'parked' || state === 'away-parked',
    hasBeenAway: () => hasBeenAway,
    parksUntilNeeded,
    parkMode: () => (isHeld() ? 'away' : parksUntilNeeded() ? 'present' : 'off'),
    refresh,
    observe: (result) => take({ kind: 'observation', result }),
    noteNeed() {
      neededUntil = clock.monotonicNow() + NEED_HOLDS_MS;
      refresh();
    },
    noteComputerOpen(isOpen) {
      isComputerOpen = isOpen;
      refresh();
    },
    begin({ isEmpty }) {
      hasBeenAway = false;
      neededUntil = Number.NEGATIVE_INFINITY;
      isComputerOpen = false;
      if (parksUntilNeeded()) {
        take({ kind: 'demand', mode: 'release' });
        // A box without Bots has nothing to show.
        if (isEmpty) take({ kind: 'observation', result: 'absent' });
      }
      refresh();
    },
  };
}
