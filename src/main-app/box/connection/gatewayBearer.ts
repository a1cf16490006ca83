import type { Clock } from '../../../foundation/clock.ts';
import { getAccessTokenExpiryMs } from '../../../foundation/model/accounts/accountScope.ts';
import type { ClockLead } from '../../accounts/backend/clockLead.ts';
import type { BoxConnector } from './connector.ts';

/** Gives a token for gateways that ask for the user's own, and undefined for all others. */
export type GatewayBearerSource = (baseUrl: string) => Promise<string | undefined>;

export interface GatewayBearerDeps {
  source: GatewayBearerSource;
  clock: Clock;
  clockLead: Pick<ClockLead, 'localTimeOf'>;
}

const REFRESH_LEAD_MS = 60_000;
/** A token that is nearly over must not make every call resolve the way anew. */
const LEAST_REFRESH_MS = 10_000;

/** The same connector, whose descriptors also carry the gateway's bearer. */
export const withGatewayBearer = (
  connector: BoxConnector,
  { source, clock, clockLead }: GatewayBearerDeps,
): BoxConnector => ({
  ...connector,
  async connect(request) {
    const descriptor = await connector.connect(request);
    if (descriptor.bearer) return descriptor;
    const bearer = await source(descriptor.baseUrl);
    if (!bearer) return descriptor;
    const expiryMs = getAccessTokenExpiryMs(bearer);
    return {
      ...descriptor,
      bearer,
      ...(expiryMs !== null && {
        authorizationRefreshAtMs: refreshTimeOf(clockLead.localTimeOf(expiryMs), clock.now()),
      }),
    };
  },
});

const refreshTimeOf = (expiryMs: number, nowMs: number) =>
  Math.max(expiryMs - REFRESH_LEAD_MS, Math.min(nowMs + LEAST_REFRESH_MS, expiryMs - 1));
