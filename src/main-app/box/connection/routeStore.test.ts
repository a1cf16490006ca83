import { expect, test } from 'vitest';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import { BoxRefusedError } from './boxRefusal.ts';
import type { EnsureBoxRequest } from './connector.ts';
import { boxRouteStore } from './routeStore.ts';

const ada = accountScopeOfPrincipal({ principal: 'ada' });
const bob = accountScopeOfPrincipal({ principal: 'bob' });
const stored = { baseUrl: 'https://stored.example' };
const served = { ...stored, routeAccountScope: ada, isStored: true };
const fresh = { baseUrl: 'https://fresh.example', routeAccountScope: ada };

function open(entries: [AccountScope, BoxGatewayDescriptor][] = [[ada, stored]]) {
  const cache = new Map(entries);
  const calls: (PromiseWithResolvers<BoxGatewayDescriptor> & { request?: EnsureBoxRequest })[] = [];
  const account = { scope: ada, generation: 0 };
  const live: string[] = [];
  const clock = createManualClock();
  const resolve = boxRouteStore(
    {
      connect(request) {
        const call = { ...Promise.withResolvers<BoxGatewayDescriptor>(), request };
        calls.push(call);
        return call.promise;
      },
    },
    {
      cache: {
        read: (scope) => cache.get(scope) ?? null,
        write: (scope, descriptor) => void cache.set(scope, descriptor),
        remove: (scope) => void cache.delete(scope),
      },
      accountScope: () => account.scope,
      accountGeneration: () => account.generation,
      mayStoreRoute: () => true,
      clock,
      onLiveConnection: ({ baseUrl }) => live.push(baseUrl),
    },
  );
  return { cache, calls, account, live, clock, resolve };
}

test('the stored route is used until a live one arrives; later requests share one fresh lookup', async () => {
  const { cache, calls, live, resolve } = open();
  expect(await resolve({ mayServeStored: true })).toEqual(served);
  const waiting = resolve({ mayServeStored: false });
  expect(calls).toHaveLength(1);
  calls[0]!.resolve(fresh);
  expect(await waiting).toBe(fresh);
  expect([cache.get(ada), live]).toEqual([fresh, [fresh.baseUrl]]);

  const others = [resolve({ mayServeStored: true }), resolve({ mayServeStored: true })];
  expect(calls).toHaveLength(2);
  const moved = { ...fresh, baseUrl: 'https://moved.example' };
  calls[1]!.resolve(moved);
  expect(await Promise.all(others)).toEqual([moved, moved]);
  void resolve({ mayServeStored: true });
  expect(calls).toHaveLength(3);
});

test('a request that wakes the box doesn’t share one that only asks where it is', async () => {
  const { calls, resolve } = open([]);
  void resolve({ mayServeStored: true, request: { wake: false } });
  void resolve({ mayServeStored: true, request: { wake: true } });
  void resolve({ mayServeStored: true, request: { wake: false } });
  expect(calls.map(({ request }) => request?.wake)).toEqual([false, true]);
});

test('a route request that hangs doesn’t hold up later ones', async () => {
  const { calls, clock, resolve } = open([]);
  void resolve({ mayServeStored: true });
  await clock.advance(5_000);
  const later = resolve({ mayServeStored: true });
  calls[1]!.resolve(fresh);
  expect(await later).toBe(fresh);
});

test('a route that arrives after its account has left is neither stored nor used for the next one', async () => {
  const { cache, calls, account, live, resolve } = open([]);
  const late = resolve({ mayServeStored: true });
  Object.assign(account, { scope: bob, generation: 1 });
  calls[0]!.resolve(fresh);
  await late;
  // The account has changed, but this connection was still made for Ada.
  const foreign = resolve({ mayServeStored: true });
  calls[1]!.resolve(fresh);
  await foreign;
  expect([[...cache], live]).toEqual([[], []]);
});

test('a stored route that the gateway refuses is dropped, and all requests wait for one fresh one', async () => {
  const { cache, calls, resolve } = open();
  await Promise.all([resolve({ mayServeStored: true }), resolve({ mayServeStored: true })]);
  const refused = { mayServeStored: true, isStoredRefused: true };
  const waiting = [resolve(refused), resolve(refused), resolve({ mayServeStored: true })];
  expect([calls.length, cache.size]).toEqual([1, 0]);
  calls[0]!.resolve(fresh);
  expect(await Promise.all(waiting)).toEqual([fresh, fresh, fresh]);
  // One refusal comes late, when the fresh route is already the stored one.
  void resolve(refused);
  expect(cache.get(ada)).toBe(fresh);
});

test('a refusal of the account drops its stored route, and an outage doesn’t', async () => {
  const { cache, calls, resolve } = open();
  await resolve({ mayServeStored: true });
  calls[0]!.reject(new Error('down'));
  await expect(calls[0]!.promise).rejects.toThrow('down');
  expect(await resolve({ mayServeStored: true })).toEqual({ ...served, isUnconfirmed: true });
  const refusal = new BoxRefusedError('blocked', { kind: 'box-blocked', reason: '', display: null });
  calls[1]!.reject(refusal);
  await expect(calls[1]!.promise).rejects.toThrow(refusal);
  expect(cache.size).toBe(0);
  const next = resolve({ mayServeStored: true });
  calls[2]!.reject(refusal);
  await expect(next).rejects.toThrow(refusal);
});
