import { expect, test, vi } from 'vitest';
import { createManualClock } from '../timing/testing/manualClock.ts';
import { ClientError } from './clientFailure.ts';
import { createResource, ReleasedError, type ResourceOptions } from './resource.ts';

const refusal = (code: string) => new ClientError({ code, boundary: 'host', retry: null });

/** A source whose reads end when the test says so. */
function createSource<T>(options: Partial<ResourceOptions<T>> = {}) {
  const reads: (PromiseWithResolvers<T | null> & { signal: AbortSignal })[] = [];
  const clock = createManualClock();
  const resource = createResource<T>({
    read(signal) {
      const read = { ...Promise.withResolvers<T | null>(), signal };
      reads.push(read);
      return read.promise;
    },
    clock,
    ...options,
  });
  const states: unknown[] = [];
  resource.snapshots.subscribe(() => states.push(resource.snapshots.get()));
  const end = async (index: number, value: T | null | Error) => {
    if (value instanceof Error) reads[index]?.reject(value);
    else reads[index]?.resolve(value);
    await clock.advance(0);
  };
  return { resource, reads, states, end, clock };
}

test('loads share one read, and it reads again only when the value is stale or has expired', async () => {
  const { resource, reads, states, end, clock } = createSource<string>({ freshMs: 1000 });
  await resource.heal();
  expect(reads).toHaveLength(0);

  const loads = [resource.load(), resource.load()];
  await end(0, 'a');
  await Promise.all(loads);
  await resource.load();
  await resource.heal();
  expect(reads).toHaveLength(1);
  expect(states).toEqual([{ status: 'ready', value: 'a' }]);

  await clock.advance(1000);
  void resource.load();
  resource.expire();
  await end(1, 'b');
  // It expired after the read had begun.
  void resource.load();
  await end(2, 'b');
  await resource.load();
  expect(reads).toHaveLength(3);
  expect(states.slice(1)).toEqual([
    { status: 'loading', previous: 'a' },
    { status: 'ready', value: 'b' },
    { status: 'loading', previous: 'b' },
    { status: 'ready', value: 'b' },
  ]);
});

test('a push or write that starts later wins over a read in flight', async () => {
  const { resource, reads, end } = createSource<string>();
  void resource.load();
  resource.ingest('pushed');
  expect(reads[0]?.signal.aborted).toBe(true);
  await end(0, 'old');
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 'pushed' });

  void resource.refresh();
  const written = resource.write(() => Promise.resolve('written'));
  await end(1, 'old');
  expect(await written).toBe('written');
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 'written' });
});

test('an expected failure is shown along with the last value, and a later read can clear it', async () => {
  const { resource, reads, end, clock } = createSource<string>({ unavailableCodes: ['source/absent'] });
  resource.ingest('a');
  void resource.refresh();
  const error = refusal('source/refused');
  await end(0, error);
  expect(resource.snapshots.get()).toEqual({ status: 'failed', failure: error.failure, previous: 'a' });
  await resource.load();
  expect(reads).toHaveLength(1);
  await clock.advance(5_000);
  void resource.load();
  await end(1, error);

  void resource.heal();
  await end(2, refusal('source/absent'));
  expect(resource.snapshots.get()).toEqual({ status: 'unavailable', reason: 'source/absent' });
  void resource.heal();
  await end(3, null);
  expect(resource.snapshots.get()).toEqual({ status: 'empty' });
});

test('a fault rejects the load without changing the state, and the next load reads again', async () => {
  const { resource, reads, states, end } = createSource<string>();
  const load = resource.load();
  void end(0, new TypeError('fault'));
  await expect(load).rejects.toThrow('fault');
  expect(states).toEqual([]);
  void resource.load();
  expect(reads).toHaveLength(2);
});

test('a failed write reads the value again, and a failed settleWrite shows its failure', async () => {
  const { resource, end } = createSource<string>();
  const error = refusal('write/refused');
  await expect(resource.write(() => Promise.reject(error))).rejects.toBe(error);
  await end(0, 'truth');
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 'truth' });

  await resource.settleWrite(() => Promise.reject(error));
  expect(resource.snapshots.get()).toMatchObject({ status: 'failed', previous: 'truth' });
});

test('a quiet read shows no loading state, and doesn’t replace an equal value', async () => {
  const { resource, states, end } = createSource<{ url: string; expires: number }>({
    quietRevalidation: { isSameValue: (a, b) => a.url === b.url },
  });
  let settled = 0;
  resource.onSettle(() => settled++);
  for (const [index, url] of ['x', 'x', 'y'].entries()) {
    void resource.refresh();
    await end(index, { url, expires: index });
  }
  expect(states).toEqual([
    { status: 'ready', value: { url: 'x', expires: 0 } },
    { status: 'ready', value: { url: 'y', expires: 2 } },
  ]);
  expect(settled).toBe(3);
});

test('everyone who waits gets the same promise, which resolves with the first settled state', async () => {
  const { resource, reads, end } = createSource<string>();
  const waiting = resource.promise();
  resource.reset();
  expect(resource.promise()).toBe(waiting);
  await end(0, 'of the former account');
  expect(waiting.status).toBe('pending');
  await end(1, 'a');
  expect(reads).toHaveLength(2);
  expect(waiting).toMatchObject({ status: 'fulfilled', value: resource.snapshots.get() });

  resource.dispose();
  expect(() => resource.promise()).toThrow(ReleasedError);
  resource.ingest('late');
  await resource.refresh();
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 'a' });
});

test('a named resource is listed for developer tools until it is disposed', () => {
  const listed = new Set<unknown>();
  const register = (record: unknown) => {
    listed.add(record);
    return { dispose: () => void listed.delete(record) };
  };
  vi.stubGlobal(Symbol.for('skev.inspection') as never, { register });
  const resources = ['usage', undefined].map((name) => createResource({ name, read: async () => 1 }));
  vi.unstubAllGlobals();
  expect([...listed]).toMatchObject([{ kind: 'store', family: 'resource' }]);
  for (const resource of resources) resource.dispose();
  expect(listed.size).toBe(0);
});
