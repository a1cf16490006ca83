import { expect, onTestFinished, test, vi } from 'vitest';
import type {
  AuthCompletion,
  McpListingState,
  McpServerSummary,
} from '../../../../contracts/host/connectors.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../testing/testClient.ts';
import { createTestHost } from '../../testing/testHost.ts';
import { failureCodes } from '../../transport/failureCodes.ts';
import type { McpStore } from './mcpStore.ts';

const row = (id: string, change: Partial<McpServerSummary> = {}): McpServerSummary =>
  ({
    id,
    name: id,
    serverIdentifier: `server-${id}`,
    transport: 'http',
    toolCount: 2,
    isTeamServer: false,
    status: 'connected',
    ...change,
  }) as McpServerSummary;
const list = (...servers: McpServerSummary[]): McpListingState => ({ servers });

/** A page that follows the servers of a scripted host. */
async function open(servers: McpServerSummary[], host = createTestHost()) {
  const state = { now: list(...servers) };
  const openExternal = vi.fn<(page: unknown) => void>();
  Object.assign(host.handlers, {
    getMcpState: () => state.now,
    getEffectivePlugins: () => [],
    openExternal,
  });
  const { client, clock } = await openTestClient(host, createManualClock());
  const { mcp } = client;
  const stop = mcp.serverSnapshots.subscribe(() => {});
  const shown = () => shownValue(mcp.serverSnapshots.get())?.servers;
  await vi.waitUntil(shown);
  return { host, state, client, clock, mcp, shown, stop, openExternal };
}

test('a plugin that couldn’t be removed is still there, also in a list that was on its way', async () => {
  const { host, mcp, shown } = await open([row('a', { pluginId: '7' })]);
  const late = Promise.withResolvers<McpListingState>();
  host.handlers.getMcpState = () => late.promise;
  host.handlers.getEffectivePlugins = () => [{ pluginId: '7' }];
  host.handlers.uninstallPlugin = () => {
    throw new Error('offline');
  };
  mcp.refreshServers();
  await expect(mcp.uninstallPlugin('7')).rejects.toThrow();
  late.resolve(list(row('a', { pluginId: '7' }), row('b')));
  await vi.waitFor(() => expect(shown()?.map(({ id }) => id)).toEqual(['a', 'b']));
});

const signedIn = (accountKey: string) => ({ accounts: [{ accountKey, hasToken: true }] });
const tides = { url: 'https://tides.example/mcp' };
test.each<[string, (mcp: McpStore) => Promise<unknown>, McpServerSummary[]]>([
  ['installEntry', (mcp) => mcp.installEntry({ entryId: '8' }), [row('a'), row('b', { pluginId: '8' })]],
  ['uninstallPlugin', (mcp) => mcp.uninstallPlugin('7'), []],
  [
    'addMcpServer',
    (mcp) => mcp.addServer({ name: 'b', configJson: JSON.stringify(tides) }),
    [row('b', tides)],
  ],
  ['removeMcpServer', (mcp) => mcp.remove('a'), [row('b')]],
  [
    'setOrvoConnectorEnabled',
    (mcp) => mcp.setEnabled({ serverId: 'a', enabled: false }),
    [row('a', { disabledByUser: true })],
  ],
  [
    'renameMcpAccount',
    (mcp) => mcp.renameAccount({ serverId: 'a', accountKey: 'work', newAccountKey: 'home' }),
    [row('a', signedIn('home'))],
  ],
  ['removeMcpAccount', (mcp) => mcp.removeAccount({ serverId: 'a', accountKey: 'work' }), [row('a')]],
])('when the answer to %s is lost, the lists tell whether it has worked', async (method, command, after) => {
  const { host, state, mcp, shown } = await open([row('a', { pluginId: '7', ...signedIn('work') })]);
  host.handlers.getEffectivePlugins = () =>
    state.now.servers.flatMap(({ pluginId }) => (pluginId ? [{ pluginId, isEnabled: true }] : []));
  let arrives = false;
  host.handlers[method] = () => {
    if (arrives) state.now = list(...after);
    throw new Error('the line broke');
  };
  await expect(command(mcp)).rejects.toThrow();
  arrives = true;
  await command(mcp);
  expect(shown()?.map(({ id }) => id)).toEqual(after.map(({ id }) => id));
});

test('tools show permissions that changed before the start, elsewhere, or by a save with a lost answer', async () => {
  const host = createTestHost();
  const stored = { here: 'needs_approval', backend: 'always_allow' };
  let isReachable = true;
  const reach = () => {
    if (!isReachable) throw new Error('the line broke');
  };
  Object.assign(host.handlers, {
    listMcpServerTools: () => [{ name: 'send', groupPermission: stored.here }],
    adoptServerMcpToolPermissions() {
      reach();
      stored.here = stored.backend;
    },
    setMcpToolPermissions({ writes }: { writes: string }) {
      stored.backend = writes;
      reach();
    },
  });
  const { mcp, clock } = await open([row('a')], host);
  const tools = mcp.serverToolsSnapshotsFor('a');
  onTestFinished(tools.subscribe(() => {}));
  const level = () => shownValue(tools.get())?.[0]?.groupPermission;
  await vi.waitFor(() => expect(level()).toBe('always_allow'));

  isReachable = false;
  await expect(
    mcp.setToolPermissions({ serverId: 'a', tools: {}, writes: 'needs_approval' }),
  ).rejects.toThrow();
  isReachable = true;
  await clock.advance(2000);
  await vi.waitFor(() => expect(level()).toBe('needs_approval'));

  stored.backend = 'always_allow';
  isReachable = false;
  mcp.adoptServerToolPermissions();
  // Time for it to fail.
  await new Promise((resolve) => setTimeout(resolve));
  isReachable = true;
  await clock.advance(2000);
  await vi.waitFor(() => expect(level()).toBe('always_allow'));

  // The connection comes back while the news is read.
  host.handlers.getMcpState = () => ({ servers: [row('a', { disabledToolCount: 1 })] });
  mcp.adoptServerToolPermissions();
  mcp.catchUpOnToolPermissions();
  await vi.waitFor(() =>
    expect(shownValue(mcp.knownServers.get())?.servers).toMatchObject([{ disabledToolCount: 1 }]),
  );
});

test('a failed call doesn’t count as adding a plugin that is listed but switched off', async () => {
  const { host, mcp } = await open([row('a', { pluginId: '7' })]);
  host.handlers.getEffectivePlugins = () => [{ pluginId: '7', isEnabled: false }];
  host.handlers.installEntry = () => {
    throw new Error('the line broke');
  };
  await expect(mcp.installEntry({ entryId: '7' })).rejects.toThrow();
});

test('a refused server doesn’t count as added because another one has its name', async () => {
  const { host, mcp } = await open([row('b', tides)]);
  host.handlers.addMcpServer = () => {
    throw new EdgeCallFailure({ code: 'mcp-add/refused', detail: 'An MCP server named "b" already exists.' });
  };
  const configJson = JSON.stringify({ ...tides, headers: { key: 'typed' } });
  await expect(mcp.addServer({ name: 'b', configJson })).rejects.toThrow();
});

test('a removed plugin stays away, though a list read before comes late', async () => {
  const { host, mcp, shown } = await open([row('a', { pluginId: '7' }), row('b')]);
  const late = Promise.withResolvers<McpListingState>();
  host.handlers.getMcpState = () => late.promise;
  host.handlers.uninstallPlugin = () => ({
    removed: true,
    plugin: { pluginId: '7' },
    // The host lists again later.
    state: list(row('a', { pluginId: '7' }), row('b')),
  });
  mcp.refreshServers();
  await mcp.uninstallPlugin('7');
  expect(shown()?.map(({ id }) => id)).toEqual(['b']);
  late.resolve(list(row('a', { pluginId: '7' }), row('b')));
  // Time for it to arrive.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown()?.map(({ id }) => id)).toEqual(['b']);

  // Added again, it shows again.
  host.handlers.installEntry = () => list(row('a', { pluginId: '7' }), row('b'));
  await mcp.installEntry({ entryId: '7' });
  expect(shown()).toHaveLength(2);
});

test('a command’s answer that comes after its account has left changes nothing for the next one', async () => {
  const { host, state, client, mcp, shown } = await open([row('a')]);
  const answer = Promise.withResolvers<McpListingState>();
  host.handlers.addMcpServer = () => answer.promise;
  const adding = mcp.addServer({ name: 'n', configJson: '{}' });
  state.now = list(row('of-bo'));
  host.signIn('bo');
  // An expected end: the next account neither sees nor reports it.
  await expect(adding).rejects.toMatchObject({ failure: { code: failureCodes.accountChanged } });
  await vi.waitUntil(() => client.accountSlot.get() === 'bo' && shown()?.[0]?.id === 'of-bo');
  answer.resolve(list(row('a'), row('new')));
  expect(shown()?.map(({ id }) => id)).toEqual(['of-bo']);
});

test('a sign-out that waits for its turn never reaches the next account', async () => {
  const { host, client, mcp } = await open([row('a')]);
  const answer = Promise.withResolvers<McpListingState>();
  const removed = vi.fn((_removal: unknown) => answer.promise);
  host.handlers.removeMcpAccount = removed;
  const removals = ['home', 'work'].map((accountKey) => mcp.removeAccount({ serverId: 'a', accountKey }));
  const settled = Promise.allSettled(removals);
  await vi.waitUntil(() => removed.mock.calls.length > 0);
  host.signIn('bo');
  await vi.waitUntil(() => client.accountSlot.get() === 'bo');
  answer.resolve(list());
  await settled;
  expect(removed.mock.calls).toEqual([[{ serverId: 'a', accountKey: 'home' }]]);
});

test('a server that is being checked again keeps its status, and a push changes only its own row', async () => {
  const { host, state, mcp, shown } = await open([row('a'), row('b')]);
  const [a, b] = shown() ?? [];
  state.now = list(row('a', { status: 'initializing', toolCount: 0 }), row('b'));
  mcp.refreshServers();
  await vi.waitFor(() => expect(shown()).toEqual([a, b]));
  host.emit('mcp-listing-updated', [
    { serverIdentifier: 'server-a', status: 'needsAuth', statusDetail: 'Expired', toolCount: 0 },
  ]);
  expect(shown()?.[0]).toMatchObject({
    status: 'needsAuth',
    statusDetail: { kind: 'authentication_required', message: 'Expired' },
  });
  expect(shown()?.[1]).toBe(b);
});

test.each([
  ['a token that its server refuses is renewed by force, once', 'needsAuth', undefined, 2],
  ['a sign-in that is good stays', 'connected', undefined, 1],
  ['a token isn’t renewed by force when the caller forbids it', 'needsAuth', false, 1],
] as const)('%s', async (_, status, forceReauth, calls) => {
  const { host, mcp } = await open([row('a', { status })]);
  const authenticate = vi.fn((_args: object) => ({ status: 'already-authenticated', serverName: 'a' }));
  host.handlers.authenticateMcpServer = authenticate;
  await mcp.authenticate({
    serverId: 'a',
    accountKey: 'default',
    ...(forceReauth === false && { forceReauth }),
  });
  expect(authenticate).toHaveBeenCalledTimes(calls);
  if (calls === 2)
    expect(authenticate).toHaveBeenLastCalledWith(expect.objectContaining({ forceReauth: true }));
});

test('opening the list again shows what has been added meanwhile', async () => {
  const { host, state, shown, mcp, stop } = await open([row('a')]);
  stop();
  state.now = list(row('a'), row('b'));
  host.emit('mcp-listing-updated', []);
  mcp.serverSnapshots.subscribe(() => {});
  await vi.waitFor(() => expect(shown()?.map(({ id }) => id)).toEqual(['a', 'b']));
  // Also if something else has been subscribed all along.
  state.now = list(row('a'));
  mcp.retainServers({ pollIntervalMs: 30_000 });
  await vi.waitFor(() => expect(shown()?.map(({ id }) => id)).toEqual(['a']));
});

test('a freshly read list is reused on request, until it has grown old', async () => {
  const { host, state, clock, mcp, stop } = await open([row('a')]);
  stop();
  const read = vi.fn(() => state.now);
  host.handlers.getMcpState = read;
  const look = () => mcp.retainServers({ pollIntervalMs: 30_000, reuseFreshRead: true });
  look()();
  expect(read).not.toHaveBeenCalled();
  await clock.advance(30_000);
  look();
  expect(read).toHaveBeenCalledOnce();
});

test('a list that was on its way when a row changed is read once more', async () => {
  const { host, state, mcp, shown } = await open([row('a')]);
  const late = Promise.withResolvers<McpListingState>();
  host.handlers.getMcpState = () => late.promise;
  mcp.refreshServers();
  host.handlers.getMcpState = () => state.now;
  state.now = list(row('a'), row('b'));
  host.emit('mcp-listing-updated', [{ serverIdentifier: 'server-a', status: 'error', toolCount: 0 }]);
  late.resolve(list(row('a')));
  await vi.waitFor(() => expect(shown()?.map(({ id }) => id)).toEqual(['a', 'b']));
});

test('tools that stay on screen come back when their server is removed and added again', async () => {
  const { host, state, mcp } = await open([row('a', { pluginId: '7' })]);
  host.handlers.listMcpServerTools = () =>
    state.now.servers.length > 0 ? [{ name: 'tide', isDisabled: false }] : [];
  const tools = mcp.serverToolsSnapshotsFor('a');
  tools.subscribe(() => {});
  const names = () => shownValue(tools.get())?.map(({ name }) => name);
  await vi.waitFor(() => expect(names()).toEqual(['tide']));
  host.handlers.uninstallPlugin = () => ({ removed: true, state: (state.now = list()) });
  await mcp.uninstallPlugin('7');
  await vi.waitFor(() => expect(names()).toEqual([]));
  host.handlers.installEntry = () => (state.now = list(row('a', { pluginId: '7' })));
  await mcp.installEntry({ entryId: '7' });
  await vi.waitFor(() => expect(names()).toEqual(['tide']));
});

const completion = (change: Partial<AuthCompletion> = {}) => ({
  serverId: 'a',
  accountKey: 'default',
  serverName: 'a',
  serverUrl: '',
  requestingAgentId: null,
  ...change,
});

test('a sign-in in the browser ends as the host tells, and can be tried again', async () => {
  const { host, state, client, clock, mcp, shown, openExternal } = await open([
    row('a', { status: 'needsAuth' }),
  ]);
  let attempts = 0;
  host.handlers.authenticateMcpServer = () => ({
    status: 'started',
    serverName: 'a',
    authorizationUrl: `https://id.example/${++attempts}`,
    authorizationUrlLifetimeMs: 600_000,
  });
  const { connectorSignIns } = client;
  const entry = () => [...connectorSignIns.snapshots.get().values()][0];
  const start = () => connectorSignIns.start(shown()![0]!);

  await start();
  expect(openExternal).toHaveBeenLastCalledWith({ url: 'https://id.example/1' });
  expect(entry()).toMatchObject({ status: 'waiting', displayName: 'a' });
  host.emit('mcp-auth-settled', completion({ outcome: 'cancelled', failureDetail: 'You said no' }));
  expect(entry()).toMatchObject({ status: 'failed', failureDetail: 'You said no' });

  // A user who has called it off needn't be told.
  await start();
  connectorSignIns.ends.tellEndOf(shown()![0]!);
  const givenUp = { outcome: 'cancelled', failureDetail: 'You called it off', isGivenUp: true } as const;
  host.emit('mcp-auth-settled', completion(givenUp));
  expect([entry(), connectorSignIns.ends.news.get()]).toEqual([undefined, null]);

  // The old end says nothing about the new attempt.
  await start();
  connectorSignIns.ends.tellEndOf(shown()![0]!);
  expect(entry()).toMatchObject({ status: 'waiting' });
  await clock.advance(2 * 60_000);
  expect(entry()).toMatchObject({ status: 'timedOut' });
  expect(connectorSignIns.ends.news.get()).toMatchObject({ name: 'a', problem: { status: 'timedOut' } });

  // Its page stays open, and a user who comes back after all is told how it went.
  connectorSignIns.ends.dismiss();
  state.now = list(row('a'));
  host.emit('mcp-auth-settled', completion());
  expect(connectorSignIns.ends.news.get()).toMatchObject({ kind: 'connected', name: 'a' });
  state.now = list(row('a', { status: 'needsAuth' }));
  await mcp.rereadServers();

  await start();
  connectorSignIns.ends.tellEndOf(shown()![0]!);
  state.now = list(row('a'));
  host.emit('mcp-auth-settled', completion());
  expect(entry()).toBeUndefined();
  expect(connectorSignIns.ends.news.get()).toMatchObject({ kind: 'connected', name: 'a' });
  // Nobody is asked to sign in twice while the new state is read.
  expect(shown()?.[0]?.status).toBe('initializing');
  await vi.waitFor(() => expect(shown()?.[0]?.status).toBe('connected'));
});

test.each([
  ['goes on in a page that opens meanwhile', true, 'waiting'],
  ['is said to be interrupted after a restart of the app', false, 'interrupted'],
])('a sign-in in the browser %s', async (_, isPending, status) => {
  const rows = [row('a', { status: 'needsAuth' })];
  const { host, client, shown } = await open(rows);
  const authorizationUrl = 'https://id.example/1';
  host.handlers.authenticateMcpServer = () => ({
    status: 'started',
    serverName: 'a',
    authorizationUrl,
    authorizationUrlLifetimeMs: 600_000,
  });
  await client.connectorSignIns.start(shown()![0]!);

  host.handlers.isMcpAuthenticationPending = (asked) =>
    isPending && asked.authorizationUrl === authorizationUrl;
  await vi.waitFor(async () => {
    const { connectorSignIns } = (await open(rows, host)).client;
    expect([...connectorSignIns.snapshots.get().values()]).toMatchObject([{ displayName: 'a', status }]);
  });
  // An end is told once, and not at each start.
  await vi.waitFor(() => expect(host.stored.has('account/ada/connector-sign-ins')).toBe(isPending));
});

test('a sign-in shows in all windows, and the newer one counts', async () => {
  const rows = [row('a', { status: 'needsAuth' })];
  const { host, clock, client, shown } = await open(rows);
  const other = (await open(rows, host)).client;
  let attempts = 0;
  host.handlers.isMcpAuthenticationPending = () => true;
  host.handlers.authenticateMcpServer = () => ({
    status: 'started',
    serverName: 'a',
    authorizationUrl: `https://id.example/${++attempts}`,
    authorizationUrlLifetimeMs: 600_000,
  });
  const shownElsewhere = () => [...other.connectorSignIns.snapshots.get().values()];
  for (const attempt of [1, 2]) {
    await client.connectorSignIns.start(shown()![0]!);
    const authorizationUrl = `https://id.example/${attempt}`;
    await vi.waitFor(() => expect(shownElsewhere()).toMatchObject([{ authorizationUrl, status: 'waiting' }]));
    await clock.advance(1000);
  }
});

test('a team’s Bot loses an account that the user has removed elsewhere', async () => {
  const { host, mcp } = await open([row('a')]);
  const ofBot = { now: list(row('a')) };
  host.handlers.getOrvoBotAgentMcpServers = () => ofBot.now;
  const cell = mcp.orvoBotAgentServersSnapshotsFor('atlas\n');
  cell.subscribe(() => {});
  const status = () => shownValue(cell.get())?.servers[0]?.status;
  await vi.waitFor(() => expect(status()).toBe('connected'));
  ofBot.now = list(row('a', { status: 'needsAuth' }));
  host.emit('mcp-listing-updated', [{ serverIdentifier: 'server-a', status: 'needsAuth', toolCount: 0 }]);
  await vi.waitFor(() => expect(status()).toBe('needsAuth'));
});

test('the catalogue shows what the user has just published, and not what the host still knows', async () => {
  const { host, mcp } = await open([]);
  const of = (id: string) => ({ plugins: [{ id }], includesPrivateMarketplaces: true });
  const ids = () => shownValue(mcp.catalogSnapshots.get())?.plugins.map(({ id }) => id);
  Object.assign(host.handlers, { getMcpCatalog: () => of('old'), refreshMcpCatalog: () => of('new') });
  mcp.catalogSnapshots.subscribe(() => {});
  await vi.waitUntil(ids);
  expect(ids()).toEqual(['old']);
  await mcp.refreshCatalog();
  expect(ids()).toEqual(['new']);
});
