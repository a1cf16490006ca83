import type { BoxPresence } from '../presence/boxPresence.ts';
import type { BoxConnectionBroadcaster } from './connectionBroadcaster.ts';
import type { BoxConnector } from './connector.ts';
import { type GatewayBearerDeps, withGatewayBearer } from './gatewayBearer.ts';
import { boxRouteStore, type RouteStoreDeps } from './routeStore.ts';

export interface ConnectorParts {
  connector: BoxConnector;
  presence: BoxPresence;
  broadcaster: BoxConnectionBroadcaster;
  route: Omit<RouteStoreDeps, 'mayStoreRoute'>;
  bearer: GatewayBearerDeps;
}

/** The way that every caller takes: it respects the user's presence, and begins with the route known from before. */
export function assembleConnector({
  connector,
  presence,
  broadcaster,
  route,
  bearer,
}: ConnectorParts): BoxConnector {
  const live = presence.clientPause.guard(broadcaster.wrap(withGatewayBearer(connector, bearer)));
  const resolveRoute = boxRouteStore(live, {
    ...route,
    mayStoreRoute: () => !presence.awayPark.keepsBoxAsleep(),
  });
  // A route that was stored comes without its bearer.
  return withGatewayBearer(
    {
      ...live,
      async connect({ isStoredRefused, ...request } = {}) {
        presence.awayPark.refresh();
        return presence.awayPark.isLive()
          ? resolveRoute({ mayServeStored: !presence.awayPark.hasBeenAway(), isStoredRefused, request })
          : live.connect(request);
      },
    },
    bearer,
  );
}
