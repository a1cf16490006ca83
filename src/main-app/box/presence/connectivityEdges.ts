import type { Clock, Handle } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { type BackendObservation, createBackendReturn } from './backendReturn.ts';

/** Notices when network and backend are there again, so that nobody waits out a long pause for nothing. */
export interface ConnectivityEdges extends Handle {
  isOnline(): boolean;
  /** The computer has just woken up, and much of what fails now will work in a moment. */
  recentWake(): boolean;
  noteBackendObservation(observation: BackendObservation): void;
  /** For what can't wait for its own next attempt once network or backend are there again. */
  onReturn(fn: () => void): Stop;
  /** A page has heard from the system that a network has come or gone. */
  check(): void;
}

export interface ConnectivityEdgesDeps {
  isOnline(): boolean;
  /** This computer's own. When they change, open connections may have died without a word. */
  addresses(): string;
  onSuspend(fn: () => void): () => void;
  onResume(fn: () => void): () => void;
  onNetworkReturn(): Promise<unknown>;
  onBackendReturn(): Promise<unknown>;
  /**
   * Called after a network has returned, and when the backend goes down: what is on its way may be using a route that
   * is gone. In the second case, the network may have gone for a moment only.
   */
  onRecheckRouting?(now: { mayComeBack: boolean }): void;
  clock: Clock;
}

const ONLINE_CHECK_INTERVAL_MS = 5_000;
const REPEATED_RETURN_MS = 2_000;
const RECENT_WAKE_MS = 30_000;

export function createConnectivityEdges(deps: ConnectivityEdgesDeps): ConnectivityEdges {
  const { isOnline, clock } = deps;
  let lastResumeAt: number | null = null;
  let lastReturnAt: number | null = null;
  let wasOnline: boolean | null = null;
  /** The addresses when a network was last announced. */
  let toldAddresses: string | null = null;

  const returned = createListeners<[]>();
  const tell = (name: string, run: () => Promise<unknown>) => {
    run().catch((error: unknown) => reportDesktopEdgeFailure('connectivity', name, error));
    returned.tell();
  };
  const announceNetwork = () => {
    const now = clock.monotonicNow();
    if (lastReturnAt !== null && now - lastReturnAt < REPEATED_RETURN_MS) return;
    lastReturnAt = now;
    toldAddresses = deps.addresses();
    tell('network-return', deps.onNetworkReturn);
    deps.onRecheckRouting?.({ mayComeBack: false });
  };
  const backend = createBackendReturn({
    onBackendReturn: () => tell('backend-return', deps.onBackendReturn),
    clock,
  });

  const stops = [
    // The first return after the computer has slept is never held back.
    deps.onSuspend(() => void (lastReturnAt = null)),
    deps.onResume(() => {
      lastResumeAt = clock.monotonicNow();
      wasOnline = isOnline();
      if (wasOnline) announceNetwork();
    }),
  ];
  const check = () => {
    const before = wasOnline;
    wasOnline = isOnline();
    toldAddresses ??= deps.addresses();
    // A second move right after the first is announced by the next check.
    if (wasOnline && (before === false || deps.addresses() !== toldAddresses)) announceNetwork();
  };
  const polling = createPollingPolicy({
    name: 'desktop-online-edge',
    intervalMs: ONLINE_CHECK_INTERVAL_MS,
    clock,
  }).start(async () => check());

  return {
    isOnline,
    recentWake: () => lastResumeAt !== null && clock.monotonicNow() - lastResumeAt < RECENT_WAKE_MS,
    noteBackendObservation(observation) {
      if (observation === 'down') deps.onRecheckRouting?.({ mayComeBack: true });
      backend.observe(observation);
    },
    onReturn: returned.add,
    check,
    dispose() {
      polling.dispose();
      backend.dispose();
      for (const stop of stops) stop();
    },
  };
}
