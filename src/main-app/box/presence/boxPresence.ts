import type { Clock, Handle } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { FeatureGates } from '../../accounts/backend/backendAccess.ts';
import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import type { BoxConnectionBroadcaster } from '../connection/connectionBroadcaster.ts';
import type { CoordinatorMainDataLegs } from '../coordinator/mainDataLegs.ts';
import { type AwayPark, createAwayPark, type UserSigns } from './awayPark.ts';
import { type ClientPause, createClientPause } from './clientPause.ts';
import type { ParkState } from './parkState.ts';

/** What this computer wants of the user's box, and how that looks in the pages. */
export interface BoxPresence extends Handle {
  clientPause: ClientPause;
  awayPark: AwayPark & { notePhase(phase: 'settled' | 'waking'): void };
  phase(): BoxHostPhase;
  /** Tells the phase now and after each change. */
  publishPhasesTo(subscriber: { notePhase(phase: BoxHostPhase): void }): () => void;
  /** Called when the user does something that will need the box. */
  noteBoxIntent(): Promise<{ isLive: boolean }>;
  noteComputerOpen(isOpen: boolean): Promise<void>;
}

export interface BoxPresenceDeps extends UserSigns {
  gates: FeatureGates;
  legs: Pick<CoordinatorMainDataLegs, 'legs' | 'hasLiveSession'>;
  broadcaster: Pick<BoxConnectionBroadcaster, 'dropObservedConnection'>;
  /** What was paused during the user's absence must resume at once. */
  onUserBack(fn: () => void): () => void;
  isAwayParkHeld(): boolean;
  /** Asks whether the box runs. What it learns comes back through `awayPark.observe`. */
  lookAtBox(): Promise<unknown>;
  clock: Clock;
}

const CLIENT_PAUSE_GATE = 'tamb_client_pause';
const POLL_INTERVAL_MS = 30_000;

export function createBoxPresence(deps: BoxPresenceDeps): BoxPresence {
  const { gates, clock } = deps;
  const { legs, hasLiveSession } = deps.legs;
  const phases = createListeners<[BoxHostPhase]>();
  let notedPhase: 'settled' | 'waking' = 'settled';
  let published: BoxHostPhase = 'settled';

  const publish = () => {
    const phase = phaseOf(awayPark.state(), notedPhase);
    if (phase === published) return;
    published = phase;
    phases.tell(phase);
  };
  const notePhase = (phase: 'settled' | 'waking') => {
    notedPhase = phase;
    publish();
  };
  const tellCoordinator = (leg: string, tell: () => Promise<unknown>) => {
    if (!hasLiveSession()) return;
    tell().catch((error: unknown) => reportDesktopEdgeFailure('coordinator-port', leg, error));
  };

  const awayPark = createAwayPark({
    ...deps,
    onChanged(next, previous) {
      clientPause.noteGateMayHaveChanged();
      if (previous === 'parked' && next !== 'away-parked')
        tellCoordinator('network-return', legs.noteNetworkReturn);
      if (next === 'parked') tellCoordinator('box-asleep', legs.noteBoxAsleep);
      const isWaking = next === 'live' && (previous === 'parked' || previous === 'away-parked');
      notePhase(isWaking ? 'waking' : 'settled');
    },
  });
  const clientPause = createClientPause({
    isPaused: () => gates.checkFeatureGate(CLIENT_PAUSE_GATE, { disableExposureLog: true }),
    park: awayPark,
    isAwayParkHeld: deps.isAwayParkHeld,
    hasCoordinator: hasLiveSession,
    setGatewayPaused: legs.setGatewayPaused,
    dropObservedConnection: deps.broadcaster.dropObservedConnection,
    clock,
  });

  const refresh = () => {
    awayPark.refresh();
    clientPause.noteGateMayHaveChanged();
  };
  const stops = [gates.subscribe(refresh), deps.onUserBack(refresh)];
  const polling = createPollingPolicy({
    name: 'tamb-client-presence',
    intervalMs: POLL_INTERVAL_MS,
    leading: false,
    clock,
  }).start(async () => {
    try {
      refresh();
      // While the way to the box is at rest, nothing else tells that somebody has woken it.
      if (!awayPark.isLive() && !clientPause.isPaused()) await deps.lookAtBox();
    } catch (error) {
      reportDesktopEdgeFailure('box-host', 'client-presence', error);
    }
  });
  const isSettled = () => (awayPark.parksUntilNeeded() ? clientPause.pushSettled() : undefined);

  return {
    clientPause,
    awayPark: { ...awayPark, notePhase },
    phase: () => published,
    publishPhasesTo(subscriber) {
      subscriber.notePhase(published);
      return phases.add(subscriber.notePhase);
    },
    async noteBoxIntent() {
      if (awayPark.parksUntilNeeded()) awayPark.noteNeed();
      await isSettled();
      return { isLive: awayPark.isLive() };
    },
    async noteComputerOpen(isOpen) {
      awayPark.noteComputerOpen(isOpen);
      await isSettled();
    },
    dispose() {
      polling.dispose();
      for (const stop of stops) stop();
    },
  };
}

function phaseOf(state: ParkState, noted: 'settled' | 'waking'): BoxHostPhase {
  switch (state) {
    case 'live':
      return noted;
    case 'following':
      return 'following';
    case 'parked':
      return 'asleep';
    case 'away':
    case 'away-parked':
      return 'away';
  }
}
