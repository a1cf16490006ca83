import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';
import {
  GATEWAY_PAUSES,
  type GatewayPauseArgs,
  type GatewayPauseState,
} from '../../../contracts/coordinator/gatewayPause.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { ClientPausedError } from '../connection/boxRefusal.ts';
import type { BoxConnector } from '../connection/connector.ts';
import type { AwayPark } from './awayPark.ts';
import type { ParkState } from './parkState.ts';

/** Keeps the coordinator's gateway client as quiet as the user's presence asks for. */
export interface ClientPause {
  isPaused(): boolean;
  /** The same connector, which leaves the box alone while this app is paused. */
  guard(connector: BoxConnector): BoxConnector;
  noteGateMayHaveChanged(): void;
  /** A new coordinator knows of no pause. */
  reapplyAfterCoordinatorLaunch(): void;
  pushSettled(): Promise<void>;
}

export interface ClientPauseDeps {
  isPaused(): boolean;
  park: Pick<AwayPark, 'state' | 'parksUntilNeeded'>;
  /** Whether something is under way that the user's absence must not end. */
  isAwayParkHeld(): boolean;
  hasCoordinator(): boolean;
  setGatewayPaused(args: GatewayPauseArgs): Promise<{ paused: boolean }>;
  dropObservedConnection(): void;
  clock: Clock;
}

const PUSH_OF_PARK_STATE = {
  live: 'unpaused',
  following: 'unpaused',
  parked: 'present-park',
  away: 'away',
  'away-parked': 'away-park',
} as const satisfies Record<ParkState, GatewayPauseState>;

interface Push {
  state: GatewayPauseState;
  presentPark: boolean;
}
const NOTHING_PUSHED: Push = { state: 'unpaused', presentPark: false };

export function createClientPause(deps: ClientPauseDeps): ClientPause {
  const { isPaused, park } = deps;
  const retryBoundary = createTaskBoundaryPolicy({
    name: 'tamb-client-pause-push-retry',
    clock: deps.clock,
  });
  let confirmed = NOTHING_PUSHED;
  let wasPaused = false;
  let isRetryPending = false;
  /** Pushes follow one another, so that the last one counts. */
  const pushes = createTaskQueue();

  const push = async (wanted: Push) => {
    const isSameState = wanted.state === confirmed.state;
    if ((isSameState && wanted.presentPark === confirmed.presentPark) || !deps.hasCoordinator()) return;
    const { paused } = GATEWAY_PAUSES[wanted.state];
    const reply = await deps.setGatewayPaused({
      paused,
      state: wanted.state,
      ...((wanted.presentPark || confirmed.presentPark) && { presentPark: wanted.presentPark }),
      ...(isSameState && { preserveLocalExec: true }),
    });
    if (reply.paused === paused) confirmed = wanted;
  };

  const evaluate = (attempt: 'first' | 'retry') => {
    const state: GatewayPauseState = isPaused() ? 'client-pause' : PUSH_OF_PARK_STATE[park.state()];
    if (state !== 'unpaused' && state !== 'client-pause' && deps.isAwayParkHeld()) return;
    if (state === 'client-pause' && !wasPaused) deps.dropObservedConnection();
    wasPaused = state === 'client-pause';
    const wanted = { state, presentPark: park.parksUntilNeeded() };
    void pushes.run(() => push(wanted).catch((error: unknown) => noteFailedPush(error, attempt)));
  };
  const noteFailedPush = (error: unknown, attempt: 'first' | 'retry') => {
    reportDesktopEdgeFailure('coordinator-port', 'push', error);
    if (attempt === 'retry' || isRetryPending) return;
    isRetryPending = true;
    retryBoundary.arm(() => {
      isRetryPending = false;
      evaluate('retry');
    });
  };

  const guarded =
    <Args extends unknown[], Result>(run: (...args: Args) => Promise<Result>) =>
    async (...args: Args): Promise<Result> => {
      if (isPaused()) throw new ClientPausedError();
      return run(...args);
    };

  return {
    isPaused,
    guard: ({ connect, recreate, forceRecreate, issueLocalExecDaemonCredential: issue, ...connector }) => ({
      ...connector,
      connect: guarded(connect),
      ...(recreate && { recreate: guarded(recreate) }),
      ...(forceRecreate && { forceRecreate: guarded(forceRecreate) }),
      ...(issue && {
        issueLocalExecDaemonCredential: async (request) => (isPaused() ? null : issue(request)),
      }),
    }),
    noteGateMayHaveChanged: () => evaluate('first'),
    reapplyAfterCoordinatorLaunch() {
      confirmed = NOTHING_PUSHED;
      evaluate('first');
    },
    pushSettled: pushes.settled,
  };
}
