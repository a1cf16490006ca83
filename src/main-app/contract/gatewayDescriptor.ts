import type { AccountScope } from '../../foundation/model/accountScope.ts';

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
  /** From then on the connection has to be resolved again. */
  authorizationRefreshAtMs?: number;
}
