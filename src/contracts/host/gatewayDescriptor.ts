import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { nonEmptyText, text } from '../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional, rpcRecord } from '../../foundation/validate/rpcValidator.ts';
import { gatewayHeaders } from '../coordinator/gatewayWire.ts';

export interface VncProxy {
  primaryUrl: string;
  forkBaseUrl: string;
  networkToken: string;
  forkPortToken?: string;
}

/** How every part of the app reaches the user's box. */
export interface BoxGatewayDescriptor {
  baseUrl: string;
  token?: string;
  /** Sent with every request to the gateway. */
  headers?: Record<string, string>;
  egressTunnelHeaders?: Record<string, string>;
  vncProxy?: VncProxy;
  egressTunnelOwnership?: boolean;
  routeAccountScope?: AccountScope;
  /** Takes the place of `token` while an isolated deployment asks for a bearer of its own. */
  bearer?: string;
  /** Time from which on the connection has to be resolved again. */
  authorizationRefreshAtMs?: number;
  /** Known from before, while the backend is asked. The box may have been rebuilt since. */
  isStored?: true;
  /** The backend gave no answer, so this is where the box was the last time. */
  isUnconfirmed?: true;
}

/** What opens the gateway's port: one token for the whole network or, without it, the port's own. */
export function gatewayRouteHeaders(tokens: { network: string; port: string }): Record<string, string> {
  if (tokens.network) return { [gatewayHeaders.networkToken]: tokens.network };
  return tokens.port ? { [gatewayHeaders.portToken]: tokens.port } : {};
}

const headers = rpcOptional(rpcRecord(text));
const storedDescriptor = rpcObject({
  baseUrl: nonEmptyText,
  token: rpcOptional(text),
  headers,
  egressTunnelHeaders: headers,
  vncProxy: rpcOptional(
    rpcObject({
      primaryUrl: text,
      forkBaseUrl: text,
      networkToken: text,
      forkPortToken: rpcOptional(text),
    }),
  ),
});

/** Reads a descriptor that was stored. What held only for its moment is left out. */
export function parseBoxGatewayDescriptor(value: unknown): BoxGatewayDescriptor | null {
  const checked = storedDescriptor.check(value, []);
  return checked.ok ? checked.value : null;
}
