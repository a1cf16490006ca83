import { COORDINATOR_LEGS_DEMAND } from '../../contracts/coordinator/methodTable.ts';
import type { CallOptions } from '../../foundation/edge/portSession.ts';
import type { Clock } from '../../foundation/clock.ts';
import type { HostControl } from '../hostControl.ts';
import type { ResolveConnection } from './connection.ts';
import { isAsleepFailure } from './failures.ts';
import type { GatewayPause } from './pause.ts';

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
    const timer = deps.clock.schedule(SLOW_RESOLVE_MS, deps.onWaking);
    try {
      return await resolve(...wanted);
    } finally {
      timer.dispose();
    }
  };
}

export type DispatchPersonCall = <Result>(dispatch: () => Promise<Result>) => Promise<Result>;

/**
 * Runs a call that a person waits for. A box that was found asleep has done nothing with it, so once the host has
 * been told to wake the box, the call goes out again.
 */
export function createPersonCalls(deps: {
  host: Pick<HostControl, 'requestBoxIntent'>;
  pause: GatewayPause;
  onWaking(): void;
}): DispatchPersonCall {
  return async (dispatch) => {
    const wakeAndDispatch = async () => {
      // A host that doesn't take note may still find the way.
      await deps.host.requestBoxIntent().catch(() => {});
      return dispatch();
    };
    try {
      return await (deps.pause.presentParkOn() ? wakeAndDispatch() : dispatch());
    } catch (error) {
      if (!isAsleepFailure(error)) throw error;
    }
    deps.onWaking();
    try {
      return await wakeAndDispatch();
    } catch (error) {
      if (!isAsleepFailure(error)) throw error;
      return wakeAndDispatch();
    }
  };
}
