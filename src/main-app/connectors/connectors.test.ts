import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { McpListingUpdate } from '../../contracts/host/connectors.ts';
import { catalogue } from '../../local-cloud/mcp/catalogue.ts';
import type { CloudTeam } from '../../local-cloud/world/teams.ts';
import { installEdgeFailureReporter } from '../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { fenceAccount } from '../accounts/accountFence.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';
import { openBoxBench } from '../box/testing/boxBench.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { type AccountConnectors, createAccountConnectors } from './accountConnectors.ts';
import { ConnectorsService } from './backendMcpExec.ts';
import { connectorHandlers } from './connectorHandlers.ts';
import type { ListingReport } from './registry/listingReports.ts';
import { callConnectorTool } from './tools/callConnectorTool.ts';

let bench: Awaited<ReturnType<typeof openBoxBench>>;
beforeEach(async () => {
  bench = await openBoxBench();
});
afterEach(() => bench.close());

/** Real time, except that a wait of seconds lasts until the test ends it. */
function holdLongWaits() {
  const held = new Set<() => void>();
  const schedule: Clock['schedule'] = (delayMs, run, options) => {
    if (delayMs < 1000) return realClock.schedule(delayMs, run, options);
    held.add(run);
    return { dispose: () => held.delete(run) };
  };
  return { clock: { ...realClock, schedule }, endWaits: () => held.forEach((run) => run()) };
}

/** The host with its box, and somebody who is signed in. */
async function startFor(email: string, teams: readonly CloudTeam[] = [], clock: Clock = realClock) {
  const app = await bench.start();
  const page = await app.openPage();
  await page.request();
  await bench.signIn(email);
  await page.link(1);
  await bench.cloud.control.setTeams({ email, teams });
  const told: McpListingUpdate[][] = [];
  const reported: ListingReport[] = [];
  const forgetServer = vi.fn();
  const pushToBox = vi.fn();
  let current: AccountConnectors | null = null;
  const getConnectors = () => {
    if (current && !current.account.hasLeft()) return current;
    const account = fenceAccount(app.settings);
    current = createAccountConnectors(
      {
        core: {
          settings: app.settings,
          clock,
          emitToPages: ((_: string, updates: McpListingUpdate[]) => told.push(updates)) as never,
        },
        access: { ...bench.access, getTeamId: async () => teams[0]?.id },
        gates: { checkFeatureGate: () => false },
        box: app,
        forgetServer,
        pushToBox,
        report() {},
        reportListing: (report) => void reported.push(report),
      },
      { ...account, scope: account.scope as AccountScope },
    );
    return current;
  };
  const handlers = connectorHandlers(getConnectors, { record() {} } as never);
  type Handlers = MainEdgeHandlers;
  const call = <Method extends keyof Handlers>(method: Method, args: Parameters<Handlers[Method]>[0]) =>
    handlers[method]!(args as never, {} as never) as ReturnType<Handlers[Method]>;
  return { app, call, getConnectors, told, reported, forgetServer, pushToBox, page };
}

const remote = (headers = {}) =>
  JSON.stringify({ url: `${bench.cloud.addresses.backend}/mcp/open`, headers });

test('two servers added at the same time are both kept, and run only the tools that are left on', async () => {
  const { app, call, getConnectors, told, reported, forgetServer, pushToBox } =
    await startFor('ada@example.test');
  // An earlier build has kept this by the server's name.
  app.settings.setMcpCustomInstructions({ Notes: 'Be brief' });
  expect(await call('getMcpState', {})).toEqual({ servers: [] });
  await Promise.all([
    call('addMcpServer', { name: 'Notes', configJson: remote({ key: 'abc' }) }),
    call('addMcpServer', { name: ' Bench ', configJson: '{"command":"sample-mcp-server"}' }),
  ]);
  await expect(call('addMcpServer', { name: 'notes', configJson: remote() })).rejects.toMatchObject({
    code: 'mcp-add/refused',
    detail: 'An MCP server named "notes" already exists.',
  });
  const connected = async (backendOnly: boolean) =>
    (await getConnectors().registry.listServers({ backendOnly })).servers.flatMap(({ name, status }) =>
      status === 'connected' ? name : [],
    );
  expect(await connected(true)).toEqual(['Notes']);
  expect(await connected(false)).toEqual(['Notes', 'Bench']);

  const { servers } = await call('getMcpState', {});
  expect(servers.map(({ customInstructions }) => customInstructions)).toEqual(['Be brief', undefined]);
  expect(pushToBox).toHaveBeenCalledOnce();
  const run = async (at: number, args: object) => {
    const toolCall = { toolName: 'add', name: 'add', toolCallId: 'call', args: args as never };
    const providerIdentifier = servers[at]!.serverIdentifier;
    const { result } = await getConnectors().hub.executeToolGuarded(
      { ...toolCall, providerIdentifier },
      { agentId: 'bot-box' },
    );
    return JSON.stringify(result.value);
  };
  await getConnectors().hub.readToolListing();
  // Strings become numbers where the tool expects them.
  expect(await run(0, { a: '2', b: 3 })).toContain('"5"');
  expect(await run(1, { a: 2, b: 3 })).toContain('"5"');

  for (const { serverIdentifier: providerIdentifier } of servers)
    expect(
      await getConnectors().hub.readMcpResource({ providerIdentifier, uri: 'ui://sample/counter' }),
    ).toMatchObject({ contents: [{ body: { value: expect.stringMatching(/^<!doctype html>/i) } }] });

  const dials: string[] = [];
  installEdgeFailureReporter((area, leg) => dials.push(`${area} ${leg}`));
  onTestFinished(() => installEdgeFailureReporter(null));
  const unreached = { call: 'ExecuteTambMcpTool', times: 1, does: { kind: 'answer', status: 413 } } as const;
  await bench.cloud.control.setFault(unreached);
  expect(await run(0, { a: 2, b: 3 })).toContain('McpError');
  expect(dials).toEqual(['mcp backend-tool-dial']);

  const [notes, inBox] = servers;
  app.settings.setMcpDisabledToolsByServerId({ [notes!.id]: ['add'] });
  expect(await run(0, { a: 2, b: 3 })).toContain('Tool \\"add\\" is disabled for \\"Notes\\".');
  expect((await call('getMcpState', {})).servers[0]).toMatchObject({ disabledToolCount: 1 });
  expect(await call('listMcpServerTools', { serverId: notes!.id })).toContainEqual(
    expect.objectContaining({ name: 'add', isDisabled: true, isReadOnly: true }),
  );
  const issue = { owner: 'ada', repo: 'garden', issue_number: 1 };
  expect(await callConnectorTool(getConnectors().hub, 'get_issue', issue)).toContain('Mend the gate');

  const remove = () => call('removeMcpServer', { serverId: notes!.id });
  const refused = { call: 'SetMcpConfig', times: 1, does: { kind: 'answer', status: 400 } } as const;
  await bench.cloud.control.setFault(refused);
  await expect(remove()).rejects.toThrow();
  // The server is still there, and so are the user's rules for it.
  expect(forgetServer).not.toHaveBeenCalled();
  expect(await remove()).toMatchObject({ removed: true, state: { servers: [{ name: 'Bench' }] } });
  expect(forgetServer).toHaveBeenCalledExactlyOnceWith({
    serverId: notes!.id,
    name: 'Notes',
    isNameShared: false,
  });
  await call('removeMcpServer', { serverId: inBox!.id });
  await expect.poll(() => app.legs.backgroundLegs.listBoxMcpServers({})).toEqual({ servers: [] });
  expect(told.flat().map(({ status }) => status)).not.toContain('error');
  expect(reported.map((report) => 'serverCount' in report && report.serverCount)).not.toContain(0);
});

test('installing a plugin adds its servers, and removing it removes them', async () => {
  const teams = [{ id: 7, name: 'Harbour Studio' }];
  const { call, forgetServer } = await startFor('ada@example.test', teams, holdLongWaits().clock);
  const { plugins } = await call('getMcpCatalog', {});
  expect(plugins.map(({ name }) => name)).toEqual(expect.arrayContaining(['GitHub', 'Studio handbook']));
  expect(plugins.map(({ name }) => name)).not.toContain('Night market');
  const idOf = (name: string) => plugins.find((plugin) => plugin.name === name)!.id;

  await expect(call('installEntry', { entryId: idOf('Weather station') })).rejects.toMatchObject({
    code: 'mcp-config/missing-required-fields',
  });
  await expect(call('installEntry', { entryId: '99' })).rejects.toMatchObject({
    code: 'mcp-config/unknown-plugin',
  });
  const blocked = catalogue.find(({ displayName }) => displayName === 'Night market')!;
  await expect(call('installEntry', { entryId: String(blocked.id) })).rejects.toMatchObject({
    code: 'mcp-config/admin-blocked',
  });
  const installed = await call('installEntry', { entryId: idOf('GitHub') });
  expect(installed.servers).toMatchObject([
    { name: 'GitHub', status: 'connected' },
    { name: 'Press room', isRequired: true, status: 'needsGrant' },
  ]);
  await expect(call('uninstallPlugin', { pluginId: idOf('Press room') })).rejects.toMatchObject({
    code: 'mcp-config/team-required',
  });
  const [github] = installed.servers;
  expect(await call('removeMcpServer', { serverId: github!.id })).toMatchObject({
    removed: true,
    plugin: { pluginId: idOf('GitHub') },
    state: { servers: [{ name: 'Press room' }] },
  });
  expect(forgetServer).toHaveBeenCalledOnce();
});

test('a box that never lists its tools doesn’t hold anything up', async () => {
  const { clock, endWaits } = holdLongWaits();
  const { call, told, reported, getConnectors } = await startFor('ada@example.test', [], clock);
  await bench.cloud.control.setHabits({ mcp: { boxNeverLists: true } });
  const { plugins } = await call('getMcpCatalog', {});
  const adding = getConnectors().registry.addServersToAccount(
    { Bench: { command: 'sample-mcp-server' }, Notes: JSON.parse(remote()) },
    'refuse',
  );
  const statuses = async () => (await call('getMcpState', {})).servers.map(({ status }) => status);
  await expect.poll(statuses).toEqual(['initializing', 'connected']);
  const entryId = plugins.find(({ name }) => name === 'GitHub')!.id;
  await call('installEntry', { entryId, deferListing: true });
  endWaits();
  // The page shows the answer that comes last, which must not lack what was added meanwhile.
  expect((await adding).servers.map(({ name }) => name)).toEqual(['Bench', 'Notes', 'GitHub']);
  await expect.poll(statuses).toEqual(['initializing', 'connected', 'connected']);
  const issue = { owner: 'ada', repo: 'garden', issue_number: 1 };
  expect(await callConnectorTool(getConnectors().hub, 'get_issue', issue)).toContain('Mend the gate');

  expect(reported).toContainEqual(expect.objectContaining({ stage: 'box_deferred', serverCount: 1 }));

  // Both calls would hang here if they waited for the box.
  const added = await call('addMcpServer', { name: 'Shelf', configJson: remote() });
  await call('removeMcpServer', { serverId: added.servers.find(({ name }) => name === 'Shelf')!.id });

  // The tools of a server in the box are shown once the box lists them, instead of an empty list.
  await bench.cloud.control.setHabits({ mcp: { boxNeverLists: false } });
  const serverId = (await call('getMcpState', {})).servers[0]!.id;
  expect(await call('listMcpServerTools', { serverId })).toContainEqual(
    expect.objectContaining({ name: 'add' }),
  );

  // A backend that is slow to list the servers holds nothing up either. The page hears of changes later.
  const service = createTambMivrenBackendClient(ConnectorsService, bench.access);
  await service.setMcpConfig({ configJson: '{"mcpServers":{}}' });
  await bench.cloud.control.setFault({
    call: 'GetAvailableMcpServers',
    times: 1,
    does: { kind: 'hold-reply' },
  });
  expect((await call('getMcpState', {})).servers).toHaveLength(3);
  await bench.cloud.control.clearFaults();
  await expect.poll(() => told.at(-1)).toEqual([]);
  await expect.poll(async () => (await call('getMcpState', {})).servers).toHaveLength(1);
});

test('a change is kept even if the servers can’t be read afterwards', async () => {
  const { call, told, reported } = await startFor('ada@example.test');
  const { control } = bench.cloud;
  const fail = (name: string) =>
    control.setFault({ call: name, times: 1, does: { kind: 'answer', status: 503 } });
  const rows = async () =>
    (await call('getMcpState', {})).servers.map(({ name, status }) => `${name} ${status}`);
  expect(await rows()).toEqual([]);

  await fail('GetAvailableMcpServers');
  await call('addMcpServer', { name: 'Notes', configJson: remote() });
  // The page is told to ask again.
  await expect.poll(() => told).toContainEqual([]);
  await expect.poll(rows).toEqual(['Notes connected']);

  const [notes] = (await call('getMcpState', {})).servers;
  await fail('GetAvailableMcpServers');
  expect(await call('removeMcpServer', { serverId: notes!.id })).toEqual({
    removed: true,
    state: { servers: [] },
  });

  // A server that the backend failed to report on is shown as disconnected, not as starting.
  await control.setFault({ call: 'ListTambMcpTools', does: { kind: 'answer', status: 503 } });
  await call('addMcpServer', { name: 'Shelf', configJson: remote() });
  await expect.poll(rows).toEqual(['Shelf disconnected']);
  const read = { stage: 'backend_read', caller: 'mutation', serverCount: 1, source: 'new' };
  expect(reported).toContainEqual(expect.objectContaining({ ...read, outcome: 'error' }));
  await control.clearFaults();
  await expect.poll(rows).toEqual(['Shelf connected']);
});

test('what was begun for one account never reaches the next', async () => {
  const { call, getConnectors, page, forgetServer } = await startFor('ada@example.test');
  const { control } = bench.cloud;
  await call('getMcpState', {});
  const adas = getConnectors();
  // Ada's stored servers are on their way when Bob signs in.
  await control.setFault({ call: 'GetMcpConfig', times: 1, does: { kind: 'hold-reply' } });
  const added = call('addMcpServer', { name: 'Secret', configJson: remote({ key: 'abc' }) });
  const refusal = expect(added).rejects.toThrow('account changed');
  await control.waitForCalls({ call: 'GetMcpConfig', count: 1 });
  await bench.signIn('bob@example.test');
  await page.link(2);
  await control.clearFaults();
  await refusal;

  expect(getConnectors()).not.toBe(adas);
  expect(await call('getMcpState', {})).toEqual({ servers: [] });
  expect(await control.calls({ call: 'SetMcpConfig' })).toEqual([]);

  // Both have the plugin when Bob removes his, and Ada comes back before he hears of it.
  const { plugins } = await call('getMcpCatalog', {});
  const pluginId = plugins.find(({ name }) => name === 'GitHub')!.id;
  await call('installEntry', { entryId: pluginId });
  await control.setFault({ call: 'UninstallUserPlugin', times: 1, does: { kind: 'hold-reply' } });
  const removed = expect(call('uninstallPlugin', { pluginId })).rejects.toThrow('account changed');
  await control.waitForCalls({ call: 'UninstallUserPlugin', count: 1 });
  await bench.signIn('ada@example.test');
  await page.link(3);
  await control.clearFaults();
  await removed;
  expect(forgetServer).not.toHaveBeenCalled();
});
