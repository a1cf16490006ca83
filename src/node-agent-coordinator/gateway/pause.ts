import {
  GATEWAY_PAUSES,
  type GatewayPauseArgs,
  type GatewayPauseState,
} from '../../contracts/coordinator/gatewayPause.ts';
import { TambGatewayUnreachableError } from './failures.ts';

/** Whether anything may go out to the gateway, as the host and the developer's switch have it. */
export interface GatewayPause {
  /** The cause that reports give; null while calls may go out. */
  cause(): string | null;
  isInducedOffline(): boolean;
  /** The box sleeps until a person needs it, so each person's call is announced. */
  presentParkOn(): boolean;
  set(args: GatewayPauseArgs): { paused: boolean };
  throwIfPaused(): void;
}

export const OFFLINE_CAUSE = 'dev-induced-offline';

export function createGatewayPause(isInducedOffline: () => boolean = () => false): GatewayPause {
  let state: GatewayPauseState = 'unpaused';
  let isPresentParkOn = false;
  const pause: GatewayPause = {
    cause: () => (GATEWAY_PAUSES[state].paused ? GATEWAY_PAUSES[state].cause : null),
    isInducedOffline,
    presentParkOn: () => isPresentParkOn,
    set(args) {
      state = args.state;
      isPresentParkOn = args.presentPark ?? isPresentParkOn;
      return { paused: GATEWAY_PAUSES[state].paused };
    },
    throwIfPaused() {
      const causeSummary = pause.cause();
      if (causeSummary !== null)
        throw new TambGatewayUnreachableError('box_blocked', 'gateway paused by this client', {
          causeSummary,
          isPreDispatch: true,
          failureMetadata: { kind: 'box-blocked', reason: state, display: null },
        });
      if (isInducedOffline())
        throw new TambGatewayUnreachableError('network', 'gateway offline: induced by dev controls', {
          causeSummary: OFFLINE_CAUSE,
          isPreDispatch: true,
        });
    },
  };
  return pause;
}
