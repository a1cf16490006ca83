import { once } from 'node:events';
import { createServer } from 'node:http';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import type { AuthCompletion, McpAuthenticateResult } from '../../../contracts/host/connectors.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { findFreePorts } from '../../../foundation/network/testing/freePorts.ts';
import { loopbackAddresses } from '../../../foundation/network/testing/loopbackAddresses.ts';
import { dashboardClient } from '../../accounts/account-data/dashboard.ts';
import { enablePrivacyMode } from '../../accounts/account-data/training.ts';
import { botClient } from '../../bot-services/clients/botClient.ts';
import { UserSettingsService } from '../../bot-services/clients/runtimeSettings.ts';
import { openBoxBench } from '../../box/testing/boxBench.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { OrvoBotToolPermission } from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { createTelemetry } from '../../telemetry/telemetry.ts';
import { createConnectorsArea } from '../area.ts';

/** Shortens the waits between polls of the backend, but not the time that a sign-in's port stays open. */
const hasty: Clock = {
  ...realClock,
  schedule: (delayMs, run, options) =>
    realClock.schedule(delayMs < 60_000 ? delayMs / 10 : delayMs, run, options),
};

let bench: Awaited<ReturnType<typeof openBoxBench>>;
let callbackPorts: number[];
beforeEach(async () => {
  [bench, callbackPorts] = await Promise.all([openBoxBench(), findFreePorts(4)]);
});
afterEach(() => bench.close());

/** The host's connectors, with a box, a cloud, and somebody who is signed in. */
async function startFor(email: string) {
  const app = await bench.start();
  const page = await app.openPage();
  await page.request();
  await bench.signIn(email);
  await page.link(1);
  const settled: AuthCompletion[] = [];
  const area = createConnectorsArea({
    core: {
      settings: app.settings,
      clock: hasty,
      texts: englishTexts,
      runtime: app.desktop.runtime,
      fetch,
      folders: { userData: bench.folder },
      emitToPages(event: string, payload: AuthCompletion) {
        if (event === 'mcp-auth-settled') settled.push(payload);
      },
    } as never,
    accounts: {
      access: bench.access,
      experiments: {
        checkFeatureGate: (name: string) =>
          ['tamb_quickbooks_privacy', 'rest_mcp_google_editors_route'].includes(name),
      },
    } as never,
    box: app,
    callbackPorts,
    telemetry: createTelemetry({
      senders: null,
      onRefused(what) {
        throw new Error(`not a field of telemetry: ${what}`);
      },
    }),
  });
  onTestFinished(() => area.dispose?.());
  app.tracker.addKeeper(area);
  const handlers: Partial<MainEdgeHandlers> = Object.assign({}, ...area.handlers);
  type Handlers = MainEdgeHandlers;
  const call = <Method extends keyof Handlers>(method: Method, args: Parameters<Handlers[Method]>[0]) =>
    handlers[method]!(args as never, {} as never) as ReturnType<Handlers[Method]>;
  const statusOf = async (name: string) =>
    (await call('getMcpState', {})).servers.find((server) => server.name === name)?.status;
  /** A server that wants a sign-in. */
  const addLocked = async (name: string) => {
    const url = `${bench.cloud.addresses.backend}/mcp/locked?connector=${name}`;
    const { servers } = await call('addMcpServer', { name, configJson: JSON.stringify({ url }) });
    return servers.find((server) => server.name === name)!.id;
  };
  return { app, page, call, settled, statusOf, addLocked };
}

function urlOf(answer: McpAuthenticateResult): string {
  expect(answer).toMatchObject({ status: 'started' });
  return answer.status === 'started' ? answer.authorizationUrl : '';
}

/** What a browser does once its user has decided. */
async function decide(url: string, decision: 'approve' | 'deny') {
  const answer = await fetch(`${url}&${decision}=1`);
  return { status: answer.status, cameTo: new URL(answer.url), text: await answer.text() };
}

/** Another program of this computer, which must never see a code. */
async function takePort(port: number | undefined, host?: string) {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url ?? '');
    response.end('mine');
  });
  const close = async () => {
    if (server.listening) await once(server.close(), 'close');
  };
  onTestFinished(close);
  await once(server.listen(port, host), 'listening');
  return { asked, close };
}

test('a sign-in succeeds although another program holds the port, on one address or on all', async () => {
  const { call, settled, statusOf, addLocked } = await startFor('ada@example.test');
  const holds = [undefined, ...loopbackAddresses];
  for (const [index, host] of holds.entries()) {
    const { asked, close } = await takePort(callbackPorts[0], host);
    const name = `Ledger-${index}`;
    const serverId = await addLocked(name);
    await expect.poll(() => statusOf(name)).toBe('needsAuth');

    const answer = await call('authenticateMcpServer', { serverId, entryPoint: 'chat_card' });
    expect(answer).toMatchObject({ portConflictDetail: expect.stringContaining(`${callbackPorts[0]}`) });
    const { status, cameTo, text } = await decide(urlOf(answer), 'approve');
    expect(status).toBe(200);
    expect(callbackPorts.slice(1)).toContain(Number(cameTo.port));
    expect(text).toContain(`<title>${name} connected</title>`);
    await expect.poll(() => statusOf(name)).toBe('connected');
    expect(settled.at(-1)).toMatchObject({ serverId, accountKey: 'default', serverName: name });
    expect(asked).toEqual([]);
    await close();
    expect(await call('authenticateMcpServer', { serverId })).toMatchObject({
      status: 'already-authenticated',
    });
  }
  expect(settled).toHaveLength(holds.length);
});

test('a sign-in is refused with an explanation if no port is free', async () => {
  const { call, addLocked } = await startFor('ada@example.test');
  // A port that another program already has, such as the app in a journey beside this test, will do as well.
  await Promise.allSettled(callbackPorts.map((port) => takePort(port)));
  expect(await call('authenticateMcpServer', { serverId: await addLocked('Ledger') })).toEqual({
    status: 'not-supported',
    serverName: 'Ledger',
    reason: { kind: 'no_auth_link', technicalDetail: expect.stringContaining(`port ${callbackPorts[0]}`) },
  });
});

test('a sign-in that is refused, cancelled or left open can be tried again', async () => {
  const { call, settled, statusOf, addLocked } = await startFor('ada@example.test');
  const serverId = await addLocked('Ledger');
  const begin = async () => urlOf(await call('authenticateMcpServer', { serverId }));

  const refused = await decide(await begin(), 'deny');
  expect([refused.status, refused.text]).toEqual([
    400,
    expect.stringContaining('You didn’t allow access to Ledger'),
  ]);

  const cancelled = await begin();
  await call('cancelMcpAuthentication', { authorizationUrl: cancelled });
  const tooLate = await decide(cancelled, 'approve');
  expect([tooLate.status, tooLate.text]).toEqual([400, expect.stringContaining('This sign-in link expired')]);
  expect(settled.map((end) => end.outcome === 'cancelled' && end.failureDetail)).toEqual([
    expect.stringContaining('Connect again'),
    expect.stringContaining('Connect again'),
  ]);

  // The app believes that the first attempt's tab was closed.
  const [left, next] = [await begin(), await begin()];
  await call('cancelMcpAuthentication', { authorizationUrl: left });
  expect(await call('listMcpServerTools', { serverId })).toEqual([]);
  expect((await decide(next, 'approve')).status).toBe(200);
  await expect.poll(() => settled.length).toBe(3);
  // A page asks once, as soon as it hears of the sign-in.
  expect(await call('listMcpServerTools', { serverId })).not.toEqual([]);
  await expect.poll(() => statusOf('Ledger')).toBe('connected');
});

test('a sign-in succeeds through a relay if the provider can’t redirect to this computer', async () => {
  const { call, settled, addLocked } = await startFor('ada@example.test');
  await bench.cloud.control.setHabits({ mcp: { relaysSignIns: true } });
  const url = urlOf(await call('authenticateMcpServer', { serverId: await addLocked('Ledger') }));
  expect(new URL(url).searchParams.get('redirect_uri')).toMatch(/relay$/);
  expect((await decide(url, 'approve')).text).toContain('<title>Ledger connected</title>');
  await expect.poll(() => settled.length).toBe(1);
});

test('a sign-in succeeds even if the backend then fails to list the servers', async () => {
  const { call, settled, statusOf, addLocked } = await startFor('ada@example.test');
  const url = urlOf(await call('authenticateMcpServer', { serverId: await addLocked('Ledger') }));
  expect(await statusOf('Ledger')).toBe('needsAuth');
  const fault = { call: 'GetAvailableMcpServers', times: 2, does: { kind: 'answer', status: 503 } } as const;
  await bench.cloud.control.setFault(fault);
  await decide(url, 'approve');
  await expect.poll(() => settled.length).toBe(1);
  expect(await statusOf('Ledger')).toBe('initializing');
  await expect.poll(() => statusOf('Ledger')).toBe('connected');
});

test('a sign-in that was begun for one account never reaches the next', async () => {
  const { call, page, settled, addLocked } = await startFor('ada@example.test');
  const adas = urlOf(await call('authenticateMcpServer', { serverId: await addLocked('Ledger') }));
  await bench.signIn('bob@example.test');
  await page.link(2);

  const { status, text } = await decide(adas, 'approve');
  expect([status, text]).toEqual([400, expect.stringContaining('This sign-in link expired')]);
  expect(settled).toEqual([]);
  expect(await call('getMcpState', {})).toEqual({ servers: [] });
  expect(await bench.cloud.control.calls({ call: 'CompleteMcpOAuth' })).toEqual([]);
});

test('the accounts of a connector are renamed and removed one by one', async () => {
  const { call, statusOf, addLocked } = await startFor('ada@example.test');
  const serverId = await addLocked('Ledger');
  for (const accountKey of ['default', ' Shop '])
    await decide(urlOf(await call('authenticateMcpServer', { serverId, accountKey })), 'approve');
  const keys = async () =>
    (await call('getMcpState', {})).servers.flatMap(({ accountKey, accounts = [] }) => [
      ...(accountKey ? [accountKey] : []),
      ...accounts.map((account) => account.accountKey),
    ]);
  expect(new Set(await keys())).toEqual(new Set(['default', 'shop']));

  const rename = (newAccountKey: string) =>
    call('renameMcpAccount', { serverId, accountKey: 'shop', newAccountKey });
  await expect(rename('default')).rejects.toThrow('has that name');
  // After the last sign-in, the server's listing may still be under way.
  const listed = async () => (await call('getMcpState', {})).servers.map(({ accountKey }) => accountKey);
  const tools = (await call('listMcpServerTools', { serverId })).map(({ name }) => name);
  expect(tools).toEqual([...new Set(tools)]);
  await rename('Studio');
  await expect.poll(listed).toEqual(['default', 'studio']);
  await call('removeMcpAccount', { serverId, accountKey: 'default' });
  await expect.poll(listed).toEqual(['studio']);
  expect(await statusOf('Ledger')).toBeDefined();
});

test('rules and instructions reach the box without replacing another computer’s, even if answers are lost', async () => {
  const { app, call } = await startFor('ada@example.test');
  await expect.poll(app.settings.getMcpSettingsInBox).toBeDefined();
  const settingsInBox = () => app.hostSettings.read('background');
  const inBox = async () => (await settingsInBox()).mcpDisabledToolsByServerId;
  const save = (add: 'blocked' | 'always_allow') =>
    call('setMcpToolPermissions', { serverId: '42', tools: { add } });
  const both = { 7: ['pay'], 42: ['add'] };
  await app.hostSettings.push({
    mcpDisabledToolsByServerId: { 7: ['pay'] },
    mcpCustomInstructionsByServerId: { 7: 'Be brief' },
  });
  await save('blocked');
  await expect.poll(inBox).toEqual(both);
  await expect.poll(() => app.settings.getMcpSettingsInBox()?.disabledTools).toEqual({ 42: ['add'] });

  await bench.cloud.control.setFault({ call: 'setHostSettings', does: { kind: 'lose-reply' } });
  await save('always_allow');
  await expect.poll(inBox).toEqual({ 7: ['pay'] });
  await save('blocked');
  await expect.poll(inBox).toEqual(both);

  await call('setMcpCustomInstructions', { serverId: '42', instructions: 'Add no tips' });
  const instructionsInBox = async () => (await settingsInBox()).mcpCustomInstructionsByServerId;
  await expect.poll(instructionsInBox).toEqual({ 7: 'Be brief', 42: 'Add no tips' });
  expect(await inBox()).toEqual(both);
});

test('a box that is reached again gets the rule that another computer has changed meanwhile', async () => {
  const { app } = await startFor('ada@example.test');
  await expect.poll(app.settings.getMcpSettingsInBox).toBeDefined();
  const elsewhere = botClient(UserSettingsService, { access: bench.access }).service();
  const tools = { add: OrvoBotToolPermission.BLOCKED };
  await elsewhere.setOrvoBotMcpToolPermissions({ serverId: '42', tools });
  await bench.cloud.control.cutEventStreams({ kind: 'restart' });
  await expect
    .poll(async () => (await app.hostSettings.read('background')).mcpDisabledToolsByServerId)
    .toEqual({ 42: ['add'] });
});

test('a tool that another computer has blocked stays blocked when one with the same old name is allowed', async () => {
  const { app, call } = await startFor('ada@example.test');
  const url = `${bench.cloud.addresses.backend}/rest-mcp/google-slides/mcp`;
  const { servers } = await call('addMcpServer', { name: 'Slides', configJson: JSON.stringify({ url }) });
  const serverId = servers.find(({ name }) => name === 'Slides')!.id;
  const elsewhere = botClient(UserSettingsService, { access: bench.access }).service();
  await elsewhere.setOrvoBotMcpToolPermissions({
    serverId,
    tools: { read_slide_page: OrvoBotToolPermission.NEEDS_APPROVAL },
  });
  await call('adoptServerMcpToolPermissions', {});
  await elsewhere.setOrvoBotMcpToolPermissions({
    serverId,
    tools: { read_slide_layout: OrvoBotToolPermission.BLOCKED },
  });
  await call('setMcpToolPermissions', { serverId, tools: { read_slide: 'always_allow' } });
  expect(app.settings.getToolPermissions()?.scopes[`mcp:${serverId}`]?.tools).toEqual({
    read_slide: 'always_allow',
    read_slide_layout: 'blocked',
  });
});

test('tool permissions apply in the box, and are removed with their server', async () => {
  const { app, call, addLocked, page } = await startFor('ada@example.test');
  const { control } = bench.cloud;
  const install = async () => {
    const { plugins } = await call('getMcpCatalog', {});
    const entryId = plugins.find(({ displayName }) => displayName === 'GitHub')!.id;
    const { servers } = await call('installEntry', { entryId });
    return servers.find(({ name }) => name === 'GitHub')!;
  };
  const { id: serverId, pluginId = '' } = await install();
  const save = (tool: 'blocked' | 'always_allow') =>
    call('setMcpToolPermissions', { serverId, tools: { add: tool }, writes: 'needs_approval' });
  await Promise.all([save('always_allow'), save('blocked')]);
  const disabled = app.settings.getMcpDisabledToolsByServerId;
  expect(disabled()).toEqual({ [serverId]: ['add'] });
  expect(app.settings.getToolPermissions()?.scopes[`mcp:${serverId}`]).toMatchObject({
    tools: { add: 'blocked' },
    writes: 'needs_approval',
  });
  await expect
    .poll(async () => (await app.hostSettings.read('background')).mcpDisabledToolsByServerId)
    .toEqual({ [serverId]: ['add'] });

  // The app doesn't hear that the server was removed, and clearing its rules fails at first. When added again, the
  // server has none.
  const set = 'SetOrvoBotMcpToolPermissions';
  await control.setFault({ call: 'UninstallUserPlugin', times: 2, does: { kind: 'lose-reply' } });
  await control.setFault({ call: set, times: 1, does: { kind: 'answer', status: 503 } });
  await call('uninstallPlugin', { pluginId });
  await control.waitForCalls({ call: set, count: 3 });
  await install();
  await call('adoptServerMcpToolPermissions', {});
  await control.waitForCalls({ call: set, count: 4 });
  expect(disabled()).toEqual({});
  expect(app.settings.getToolPermissions()?.scopes[`mcp:${serverId}`]?.writes).toBe('auto_review');
  await call('uninstallPlugin', { pluginId });
  await control.waitForCalls({ call: set, count: 5 });

  // The plugin is removed while the user's last word about its tool is on its way.
  await install();
  await control.setFault({ call: set, times: 1, does: { kind: 'hold-reply' } });
  const late = save('blocked');
  await control.waitForCalls({ call: set, count: 6 });
  await call('uninstallPlugin', { pluginId });
  await control.clearFaults();
  await late;
  await control.waitForCalls({ call: set, count: 7 });
  await install();
  await call('adoptServerMcpToolPermissions', {});
  expect(disabled()).toEqual({});

  // Ada's rules are on their way when Bob signs in.
  const notes = await addLocked('Notes');
  await call('setMcpToolPermissions', { serverId: notes, tools: { add: 'blocked' } });
  const slow = { call: 'GetOrvoBotMcpToolPermissions', times: 1, does: { kind: 'hold-reply' } } as const;
  const { length: earlier } = await control.calls({ call: slow.call });
  await control.setFault(slow);
  const adopted = expect(call('adoptServerMcpToolPermissions', {})).rejects.toThrow('account changed');
  await control.waitForCalls({ call: slow.call, count: earlier + 1 });
  await bench.signIn('bob@example.test');
  await page.link(2);
  await control.clearFaults();
  await adopted;
  expect(app.settings.getMcpDisabledToolsByServerId()).toEqual({});
});

test('a bank is linked on its own page, and the app hears how that ended', async () => {
  const { call, settled } = await startFor('ada@example.test');
  const link = async () => (await call('startFinanceLink', {})).authorizationUrl;
  const refused = await link();
  expect((await call('getFinanceOverview', {})).pendingLinkSessions).toBe(1);
  // The user refuses at once, before the app has first checked the link.
  await decide(refused, 'deny');
  await expect.poll(() => settled).toMatchObject([{ serverId: 'finance', outcome: 'cancelled' }]);

  await decide(await link(), 'approve');
  await expect.poll(() => settled[1]).toMatchObject({ serverId: 'finance' });
  expect(settled[1]?.outcome).toBeUndefined();
  const { connections } = await call('getFinanceOverview', {});
  expect(connections).toMatchObject([{ status: 'active', institutionName: 'Alder Bank' }]);
  await call('deleteFinanceConnection', { connectionId: connections[0]!.connectionId });
  expect((await call('getFinanceOverview', {})).connections).toEqual([]);
});

test('QuickBooks can be connected only once privacy mode is on', async () => {
  const { call, addLocked } = await startFor('ada@example.test');
  const serverId = await addLocked('QuickBooks');
  const signIn = () => call('authenticateMcpServer', { serverId });
  const dashboard = dashboardClient(bench.access);
  await dashboard.setUserPrivacyMode({ privacyMode: PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED });
  expect(await signIn()).toEqual({
    status: 'privacy-mode-required',
    serverName: 'QuickBooks',
    enforcedByTeam: false,
  });
  expect(await enablePrivacyMode(bench.access)).toEqual({ ok: true });
  expect(await signIn()).toMatchObject({ status: 'started' });
});
