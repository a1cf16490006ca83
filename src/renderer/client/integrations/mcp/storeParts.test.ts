import { expect, test, vi } from 'vitest';
import type {
  AuthCompletion,
  McpListingState,
  McpServerSummary,
} from '../../../../contracts/host/connectors.ts';
import { createResource } from '../../../../foundation/resources/resource.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createBlockedPluginImpressions } from './blockedPluginImpressions.ts';
import { createListingWaiters } from './listingWaiters.ts';
import { createLogoWarmer } from './logoWarmer.ts';
import { applyListedTools, carryAccountRows, carrySettledStatus, shareUnchangedRows } from './serverRows.ts';
import { createSettleGroups } from './settleGroups.ts';
import { createConnectorSuiteTracker } from './suiteTracker.ts';
import { createWatchedResource } from './watchedResource.ts';

const selection = { suiteId: 'microsoft_365' as const, memberPluginIds: ['1', '2'] };
const note = { serverId: 's', accountKey: 'default', tappedPluginId: '1', selection };
const ended = (change: Partial<AuthCompletion> = {}) =>
  ({
    serverId: 's',
    accountKey: 'default',
    serverName: 's',
    serverUrl: '',
    requestingAgentId: null,
    ...change,
  }) as AuthCompletion;

test('a suite’s outcome waits for a list read after it ended, unless the host reports it', () => {
  const suites = createConnectorSuiteTracker();
  const early = suites.noteServersReadStarted();
  suites.noteStarted(note);
  suites.noteCompleted(ended());
  suites.noteServersRead(early);
  expect(suites.outcomeSnapshots.get()).toBeNull();
  suites.noteServersReadStarted();
  suites.noteServersReadFailed();
  expect(suites.outcomeSnapshots.get()?.outcome).toMatchObject({
    source: 'servers',
    memberPluginIds: ['1', '2'],
  });

  suites.noteStarted(note);
  const members = [{ pluginId: '1', outcome: 'connected' as const }];
  suites.noteCompleted(ended({ suiteResult: members }));
  expect(suites.outcomeSnapshots.get()).toMatchObject({ id: 2, outcome: { source: 'result', members } });
});

test('a suite that needs an administrator’s approval connects one by one, until a sign-in works', () => {
  const suites = createConnectorSuiteTracker();
  const alone = () => suites.connectsAloneSnapshots.get().size;
  suites.noteStarted(note);
  suites.noteCompleted(ended({ outcome: 'cancelled', adminApproval: true }));
  expect(alone()).toBe(1);
  suites.noteStarted(note);
  suites.noteCompleted(ended({ outcome: 'cancelled' }));
  expect(alone()).toBe(1);
  suites.noteCompleted(ended());
  expect(alone()).toBe(0);
});

test('waiting for a list after a write gives the first one read after it', async () => {
  const waiters = createListingWaiters<string>();
  const stop = new AbortController();
  const before = waiters.startRead();
  waiters.noteDeferredWrite();
  const [listed, aborted] = [
    waiters.whenListed(new AbortController().signal, 'old'),
    waiters.whenListed(stop.signal, 'old'),
  ];
  stop.abort();
  waiters.noteReadInstalled(before, 'of before');
  waiters.noteReadInstalled(waiters.startRead(), 'new');
  expect([await listed, await aborted]).toEqual(['new', undefined]);
  expect(await waiters.whenListed(stop.signal, 'current')).toBe('current');
});

test('a blocked plugin is counted once when shown, and not if it disappears at once', async () => {
  const report = vi.fn<(counted: object) => void>();
  const { showBlocked } = createBlockedPluginImpressions(report);
  showBlocked('a');
  showBlocked('b')();
  showBlocked('a');
  await Promise.resolve();
  showBlocked('a')();
  showBlocked('a');
  await Promise.resolve();
  expect(report.mock.calls).toEqual([[{ stage: 'impression', pluginIds: ['a'] }]]);
});

test('results of what began together arrive together, but no later than a tenth of a second', async () => {
  const clock = createManualClock();
  const { inGroup } = createSettleGroups(clock);
  const seen: string[] = [];
  const start = (name: string) => {
    const { promise, resolve } = Promise.withResolvers<void>();
    void inGroup(() => promise).then(() => seen.push(name));
    return resolve;
  };
  const [a, b, c] = [start('a'), start('b'), start('c')];
  await clock.advance(1);
  b();
  await clock.advance(99);
  expect(seen).toEqual([]);
  await clock.advance(1);
  expect(seen).toEqual(['b']);
  c();
  a();
  await clock.advance(0);
  expect(seen).toEqual(['b', 'c', 'a']);
});

test('logos load eight at a time, each once', async () => {
  const clock = createManualClock();
  const ends: (() => void)[] = [];
  const load = vi.fn((_url: string) => new Promise<void>((resolve) => ends.push(resolve)));
  const warmer = createLogoWarmer(load, clock);
  warmer.warm(Array.from({ length: 10 }, (_, at) => `logo-${at}`));
  warmer.warm(['logo-0', '']);
  expect(load).not.toHaveBeenCalled();
  await clock.advance(150);
  expect(load).toHaveBeenCalledTimes(8);
  ends.forEach((end) => end());
  await clock.advance(0);
  expect(load).toHaveBeenCalledTimes(10);
});

test('a watched value is read for an account, and polled, only while somebody looks', async () => {
  const clock = createManualClock();
  let value: number[] = [];
  const read = vi.fn(async () => value);
  const policy = createPollingPolicy({ name: 'test', intervalMs: 1000, leading: false, clock });
  const watched = createWatchedResource<number[]>({
    resource: () => createResource({ read, clock }),
    poll: { policy, shouldPoll: (all) => all.length < 2 },
    isEmpty: (all) => all.length === 0,
  });
  const stop = watched.snapshots.subscribe(() => {});
  await watched.load();
  expect(read).not.toHaveBeenCalled();
  watched.connect();
  await clock.advance(0);
  expect(watched.snapshots.get()).toEqual({ status: 'empty' });
  value = [1, 2];
  await clock.advance(1000);
  expect(watched.snapshots.get()).toEqual({ status: 'ready', value });
  await clock.advance(5000);
  expect(read).toHaveBeenCalledTimes(2);
  stop();
  watched.noteReconnect();
  expect(read).toHaveBeenCalledTimes(2);
});

const row = (id: string, change: object = {}) =>
  ({ id, serverIdentifier: id, name: id, status: 'connected', toolCount: 5, ...change }) as McpServerSummary;
const list = (...servers: McpServerSummary[]): McpListingState => ({ servers });

test('rows that didn’t change stay the same objects, and a list without a change too', () => {
  const before = list(row('a'), row('b'));
  expect(shareUnchangedRows(before, structuredClone(before))).toBe(before);
  const after = shareUnchangedRows(before, list(row('a'), row('b', { toolCount: 6 })));
  expect(after.servers[0]).toBe(before.servers[0]);
});

test('a server that is being checked again keeps its status, unless it was switched off', () => {
  const starting = list(row('a', { status: 'initializing' }), row('b', { status: 'initializing' }));
  const next = carrySettledStatus(list(row('a'), row('b', { status: 'disconnected' })), starting);
  expect(next.servers.map(({ status }) => status)).toEqual(['connected', 'initializing']);
});

test('signed-in accounts stay separate while their server is being checked again', () => {
  const account = (accountKey: string) =>
    row('s', { serverIdentifier: `s#${accountKey}`, rowServerIdentifier: 's', accountKey });
  const accounts = ['default', 'work', 'new'].map((accountKey) => ({
    accountKey,
    serverIdentifier: `s#${accountKey}`,
    hasToken: accountKey !== 'work',
  }));
  const next = list(row('s', { status: 'initializing', accounts }), row('t', { status: 'initializing' }));
  const shown = carryAccountRows(list(account('default'), account('work')), next);
  expect(shown.servers.map(({ serverIdentifier, status }) => [serverIdentifier, status])).toEqual([
    ['s#default', 'connected'],
    ['s#new', 'initializing'],
    ['t', 'initializing'],
  ]);
  const unreported = { status: 'disconnected', statusDetail: { kind: 'not_reported_by_backend' } };
  for (const first of [next, list(row('s', { ...unreported, accounts }), row('t'))])
    expect(carryAccountRows(undefined, first).servers.map((one) => one.serverIdentifier)).toEqual([
      's#default',
      's#new',
      't',
    ]);
});

test('a tool list updates the counts only if it matches the server’s total', () => {
  const tools = [true, true, false, false, false].map((isDisabled) => ({ isDisabled }));
  expect(applyListedTools(list(row('a')), 'a', tools).servers[0]).toMatchObject({
    toolCount: 3,
    disabledToolCount: 2,
  });
  const other = list(row('a', { toolCount: 4 }));
  expect(applyListedTools(other, 'a', tools)).toBe(other);
});
