import type { GatewayPauseState } from '../../../contracts/coordinator/gatewayPause.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';

/** What a failed call says about the user's way into their box. `open`: nothing blocks it, whatever else failed. */
export type BoxAccess =
  { kind: 'open' | 'asleep' | 'paused' | 'denied' } | { kind: 'blocked'; display: ClientFailure['display'] };

/** The app holds its own calls back while it lets the box sleep. */
const PARKS: readonly GatewayPauseState[] = ['present-park', 'away-park'];
const CLIENT_PAUSE: GatewayPauseState = 'client-pause';

export const isBoxParked = ({ transportKind, tambBoxBlockReason }: ClientFailure): boolean =>
  transportKind === 'box_blocked' && isOneOf(PARKS, tambBoxBlockReason);

export function boxAccessOf(failure: ClientFailure | null): BoxAccess {
  switch (failure?.transportKind) {
    case 'pod_hibernated':
      return { kind: 'asleep' };
    case 'access_denied':
      return { kind: 'denied' };
    case 'box_blocked':
      if (isBoxParked(failure)) return { kind: 'asleep' };
      return failure.tambBoxBlockReason === CLIENT_PAUSE
        ? { kind: 'paused' }
        : { kind: 'blocked', display: failure.display };
    default:
      return { kind: 'open' };
  }
}

export const isAccessRefused = ({ kind }: BoxAccess): boolean => kind !== 'open' && kind !== 'asleep';
