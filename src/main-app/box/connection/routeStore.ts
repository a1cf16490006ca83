import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import { forbidsStoredRoute, isNewsOfRoute } from './boxRefusal.ts';
import type { BoxConnector, EnsureBoxRequest } from './connector.ts';
import type { GatewayDescriptorCache } from './descriptorCache.ts';

export interface RouteStoreDeps {
  cache: GatewayDescriptorCache;
  accountScope(): AccountScope | undefined;
  /** Grows each time an account departs. */
  accountGeneration(): number;
  /** False while the route leads to a box that is kept asleep. */
  mayStoreRoute(): boolean;
  clock: Pick<Clock, 'now'>;
  onLiveConnection?(descriptor: BoxGatewayDescriptor): void;
}

export type ResolveBoxRoute = (options: {
  mayServeStored: boolean;
  /** The gateway has refused the stored route, which leads to a box that has been rebuilt since. */
  isStoredRefused?: boolean | undefined;
  request?: EnsureBoxRequest;
}) => Promise<BoxGatewayDescriptor>;

/** For whom something was begun. */
interface Turn {
  scope: AccountScope | undefined;
  generation: number;
}

interface Refresh {
  turn: Turn;
  /** On the wall clock, since the monotonic one stands still while the computer sleeps. */
  beganAtMs: number;
  wakes: boolean;
  answer: Promise<BoxGatewayDescriptor>;
  isWatched: boolean;
}

/** Longer than an answer takes. On a line that has died, none may come for a minute, so later callers ask anew. */
const SHARED_FOR_MS = 3_000;

/**
 * Until the first live connection of an account, its stored route serves while a fresh one is on its way. From then
 * on the backend is asked each time, since it also wakes the box: once for all who ask at the same time.
 */
export function boxRouteStore(
  connector: Pick<BoxConnector, 'connect'>,
  deps: RouteStoreDeps,
): ResolveBoxRoute {
  const { cache, mayStoreRoute, clock } = deps;
  let confirmed: Turn | null = null;
  let refresh: Refresh | null = null;
  /** Set when an attempt to connect has failed, until one succeeds. */
  let unanswered: Turn | null = null;
  const withdrawn = new Set<AccountScope>();

  const currentTurn = (): Turn => ({ scope: deps.accountScope(), generation: deps.accountGeneration() });
  const isCurrent = (turn: Turn | null) => {
    const { scope, generation } = currentTurn();
    return turn?.scope === scope && turn?.generation === generation;
  };

  const noteLive = (turn: Turn, descriptor: BoxGatewayDescriptor) => {
    const { scope } = turn;
    const isOurs = scope === undefined || (descriptor.routeAccountScope ?? scope) === scope;
    if (!isCurrent(turn) || !isOurs) return;
    confirmed = turn;
    unanswered = null;
    if (scope !== undefined) {
      withdrawn.delete(scope);
      if (mayStoreRoute()) cache.write(scope, descriptor);
      else cache.remove(scope);
    }
    deps.onLiveConnection?.(descriptor);
  };

  const withdrawStored = ({ scope }: Turn) => {
    if (scope === undefined) return;
    withdrawn.add(scope);
    cache.remove(scope);
  };

  const connect = async (request?: EnsureBoxRequest) => {
    const turn = currentTurn();
    try {
      const descriptor = await connector.connect(request);
      noteLive(turn, descriptor);
      return descriptor;
    } catch (error) {
      if (!isCurrent(turn)) throw error;
      unanswered = turn;
      if (forbidsStoredRoute(error)) withdrawStored(turn);
      throw error;
    }
  };

  const refreshShared = (request?: EnsureBoxRequest): Refresh => {
    const wakes = request?.wake === true;
    const beganAtMs = clock.now();
    const isRecent = refresh !== null && beganAtMs - refresh.beganAtMs < SHARED_FOR_MS;
    // A caller that wants the box awake isn't served by a request that only asks where it is.
    if (refresh && isRecent && isCurrent(refresh.turn) && (refresh.wakes || !wakes)) return refresh;
    const begun: Refresh = {
      turn: currentTurn(),
      beganAtMs,
      wakes,
      answer: connect(request),
      isWatched: false,
    };
    const forget = () => {
      if (refresh === begun) refresh = null;
    };
    begun.answer.then(forget, forget);
    refresh = begun;
    return begun;
  };

  /** Nobody else would report its failure: the caller already has the stored route. */
  const watch = (background: Refresh) => {
    if (background.isWatched) return;
    background.isWatched = true;
    background.answer.catch((error: unknown) => {
      if (isNewsOfRoute(error)) reportDesktopEdgeFailure('gateway-descriptor', 'refresh', error);
    });
  };

  return async ({ mayServeStored, isStoredRefused, request }) => {
    // After a live connection, the stored route is the fresh one.
    if (isStoredRefused && !isCurrent(confirmed)) withdrawStored(currentTurn());
    const fresh = refreshShared(request);
    if (isCurrent(confirmed)) return fresh.answer;
    const { scope } = currentTurn();
    const mayRead = mayServeStored && scope !== undefined && !withdrawn.has(scope);
    const stored = mayRead ? cache.read(scope) : null;
    if (!stored) return fresh.answer;
    watch(fresh);
    // Stored for this account only. Without its name, the daemon would take the box for another's and end its work.
    return {
      ...stored,
      routeAccountScope: scope,
      isStored: true,
      ...(isCurrent(unanswered) && { isUnconfirmed: true }),
    };
  };
}
