import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createKeyedResource } from './keyedResource.ts';
import { createRevalidatingResource } from './revalidating.ts';

test('lists are read when somebody needs them and the account is there, and again after a reconnect', async () => {
  const read = vi.fn(async (key: string) => [key]);
  const lists = createKeyedResource({ name: 'lists', read, lifetime: 'revalidate' });
  const shown = lists.snapshotsFor('a');
  shown.subscribe(() => {});
  lists.snapshotsFor('nobody looks');
  expect(read).not.toHaveBeenCalled();
  lists.connect();
  await vi.waitFor(() => expect(shown.get()).toEqual({ status: 'ready', value: ['a'] }));
  lists.replace('a', ['pushed']);
  expect(shown.get()).toEqual({ status: 'ready', value: ['pushed'] });
  lists.noteReconnect();
  await vi.waitFor(() => expect(shown.get()).toEqual({ status: 'ready', value: ['a'] }));
  expect(read.mock.calls.map(([key]) => key)).toEqual(['a', 'a']);
});

test('a list that nobody watches any more isn’t read again after a reconnect or for the next account', async () => {
  const read = vi.fn(async (key: string, _: AbortSignal, demand: string) => `${key} ${demand}`);
  const lists = createKeyedResource({ name: 'lists', read, lifetime: 'revalidate' });
  lists.connect();
  await lists.load('a');
  const left = lists.snapshotsFor('b').subscribe(() => {});
  lists.snapshotsFor('c').subscribe(() => {});
  left();
  const reads = async () => {
    await new Promise(setImmediate);
    return read.mock.calls.splice(0).map(([key, , demand]) => `${key} ${demand}`);
  };
  expect(await reads()).toEqual(['a person', 'b background', 'c background']);
  lists.noteReconnect();
  expect(await reads()).toEqual(['c background']);
  lists.snapshotsFor('b').subscribe(() => {})();
  expect(await reads()).toEqual(['b background']);
  lists.reset();
  lists.connect();
  expect(await reads()).toEqual(['c background']);
  lists.retry('c');
  expect(await reads()).toEqual(['c person']);
});

test('a list shown on request is first read on the user’s behalf, which may wake a box', async () => {
  const read = vi.fn(async (_key: string, _signal: AbortSignal, demand: string) => demand);
  const lists = createKeyedResource({ name: 'lists', read, lifetime: 'revalidate', isShownOnRequest: true });
  lists.connect();
  const shown = lists.snapshotsFor('a');
  shown.subscribe(() => {});
  await vi.waitFor(() => expect(shown.get()).toEqual({ status: 'ready', value: 'person' }));
  lists.noteReconnect();
  await vi.waitFor(() => expect(shown.get()).toEqual({ status: 'ready', value: 'background' }));
});

test('a watched list is read again only while it is watched, and when it is watched again', async () => {
  const read = vi.fn(async () => [1]);
  const clock = createManualClock();
  const lists = createKeyedResource({ name: 'lists', read, lifetime: 'watched', clock });
  lists.connect();
  const release = lists.watch('a');
  lists.noteReconnect();
  release();
  release();
  lists.noteReconnect();
  await clock.advance(60_000);
  expect(read).toHaveBeenCalledTimes(2);
  lists.watch('a');
  expect(read).toHaveBeenCalledTimes(3);
});

test('a reread in the background publishes nothing unless the value has changed', async () => {
  let value = { name: 'a' };
  const { resource, revalidate, load } = createRevalidatingResource(async () => ({ ...value }));
  load();
  await vi.waitFor(() => expect(resource.snapshots.get().status).toBe('ready'));
  const published = vi.fn();
  resource.snapshots.subscribe(published);
  const settle = () => new Promise(setImmediate);
  revalidate();
  await settle();
  expect(published).not.toHaveBeenCalled();
  value = { name: 'b' };
  revalidate();
  await settle();
  expect(published).toHaveBeenCalledOnce();
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: { name: 'b' } });
});
