import { oneOf } from '../../foundation/validate/payload.ts';
import { type Checked, rpcBoolean, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

/** What the host makes of the user's presence. While one of these pauses, nothing goes out to the box. */
export const GATEWAY_PAUSES = {
  unpaused: { paused: false, cause: '' },
  away: { paused: false, cause: '' },
  'client-pause': { paused: true, cause: 'client-paused' },
  'present-park': { paused: true, cause: 'present-park' },
  'away-park': { paused: true, cause: 'away-park' },
} as const;
export type GatewayPauseState = keyof typeof GATEWAY_PAUSES;

/** The arguments of `setGatewayPaused`, which answers with the `paused` that is then in force. */
export const gatewayPauseArgs = rpcObject({
  paused: rpcBoolean(),
  state: oneOf('gateway pause state', Object.keys(GATEWAY_PAUSES) as GatewayPauseState[]),
  /** Whether the box sleeps until a person needs it. Each person's call is then announced first. */
  presentPark: rpcOptional(rpcBoolean()),
  /** Leaves the local execution daemon as it is. */
  preserveLocalExec: rpcOptional(rpcBoolean()),
});
export type GatewayPauseArgs = Checked<typeof gatewayPauseArgs>;
