import { COORDINATOR_LEGS_DEMAND } from '../../contracts/coordinator/methodTable.ts';
import type { CallOptions } from '../../foundation/edge/portSession.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import type { HostControl } from '../hostControl.ts';
import type { ResolveConnection } from './connection.ts';
import { isAsleepFailure } from './failures.ts';
import { probeGatewayHealth } from './health.ts';
import type { GatewayPause } from './pause.ts';
import { BOX_WAKE_LOOKS, type GatewayTiming } from './timing.ts';

/** A frame can make a person's call background work, but never the reverse. */
export const isPersonCall = (method: string, demand: CallOptions['demand']): boolean =>
  COORDINATOR_LEGS_DEMAND[method] === 'person' && demand !== 'background';

/** What the host is told that the connection is for. Background work must not pass for the person's own call. */
export const connectionPathOf = (method: string, demand: CallOptions['demand']): string =>
  COORDINATOR_LEGS_DEMAND[method] === 'person' && !isPersonCall(method, demand) ? 'gateway' : method;

const SLOW_RESOLVE_MS = 600;

/**
 * Asking the backend for the way to a sleeping box wakes it, so no call may ever find it asleep. The wake shows only
 * in how long a person's call waits for its connection.
 */
export function noticingSlowWakes(
  resolve: ResolveConnection,
  deps: { clock: Clock; onWaking(): void },
): ResolveConnection {
  return async (...wanted) => {
    if (COORDINATOR_LEGS_DEMAND[wanted[0]] !== 'person') return resolve(...wanted);
    const timer = createDelayPolicy({
      name: 'gateway-slow-resolve',
      delayMs: SLOW_RESOLVE_MS,
      clock: deps.clock,
    }).arm(deps.onWaking);
    try {
      return await resolve(...wanted);
    } finally {
      timer.dispose();
    }
  };
}

export type DispatchPersonCall = <Result>(path: string, dispatch: () => Promise<Result>) => Promise<Result>;

/**
 * Runs a call that a person waits for. A box that was found asleep has done nothing with it, so once the host has
 * been told to wake the box, and the box is up, the call goes out again.
 */
export function createPersonCalls(deps: {
  host: Pick<HostControl, 'requestBoxIntent'>;
  pause: GatewayPause;
  resolve: ResolveConnection;
  timing: GatewayTiming;
  lifetime: AbortSignal;
  onWaking(): void;
}): DispatchPersonCall {
  const { host, pause, resolve, timing, lifetime } = deps;
  let rising: Promise<boolean> | null = null;

  /** The backend gives the way to a box even before it has started, and the box refuses everything until then. */
  const lookUntilUp = async (path: string) => {
    for (let look = 1; look <= BOX_WAKE_LOOKS; look++) {
      if (await probeGatewayHealth(timing, await resolve(path, lifetime))) return true;
      await timing.boxWake.schedule(look, lifetime).elapsed;
    }
    return false;
  };
  const noteIntent = async () => {
    // Even if this fails, the host may still find the way.
    await host.requestBoxIntent().catch(() => {});
  };
  const wake = async (path: string) => {
    await noteIntent();
    rising ??= lookUntilUp(path)
      // If this fails, every waiting call looks for the way itself: it may be there again, or be barred for good.
      .catch(() => true)
      .finally(() => (rising = null));
    return rising;
  };

  return async (path, dispatch) => {
    try {
      // Calls that were made earlier, while the box was waking, go out first, or they could undo this one.
      if (rising) await wake(path);
      else if (pause.presentParkOn()) await noteIntent();
      return await dispatch();
    } catch (error) {
      if (!isAsleepFailure(error)) throw error;
    }
    deps.onWaking();
    const isUp = await wake(path);
    try {
      return await dispatch();
    } catch (error) {
      if (!isUp || !isAsleepFailure(error)) throw error;
    }
    await wake(path);
    return dispatch();
  };
}
