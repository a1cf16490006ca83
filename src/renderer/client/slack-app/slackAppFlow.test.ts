import { expect, onTestFinished, test, vi } from 'vitest';
import type { SlackInstallState } from '../../../contracts/host/slackApp.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createSlackAppFlow } from './slackAppFlow.ts';
import { slackStepOfInstallState } from './steps.ts';

const nothing: SlackInstallState = {
  status: 'not_connected',
  slackTeamId: null,
  workspaceName: null,
  workspaces: [],
  needsManifestUpdate: false,
  pendingReinstallApproval: false,
  removedInSlack: false,
  appUnreachable: false,
  oauthAuthorizeUrl: null,
  approvalRequestFiled: false,
  approvalRequestFiledAtMs: null,
  mivrenApprovalRequired: null,
  connectFailure: null,
  approvalDenied: null,
  installDeferred: null,
};
const workspace = (slackTeamId: string, managerAuthUpdatedAtMs = 1) => ({
  slackTeamId,
  managerAuthUpdatedAtMs,
});
const connected = { ...nothing, status: 'connected', slackTeamId: 'A', workspaceName: 'Acme' } as const;
const pending = { ...nothing, status: 'app_created', slackTeamId: 'A' } as const;

test.each<[string, SlackInstallState, object]>([
  [
    'an app that an admin has refused',
    {
      ...nothing,
      status: 'app_created',
      approvalDenied: { slackTeamId: 'A', workspaceName: 'Acme', deniedAtMs: 1 },
    },
    { kind: 'not_connected', latestDenial: { workspaceName: 'Acme' } },
  ],
  [
    'an app that is gone, and waits for an admin',
    { ...connected, removedInSlack: true, appUnreachable: true, pendingReinstallApproval: true },
    { kind: 'removed_in_slack' },
  ],
  ['an app out of reach', { ...pending, appUnreachable: true }, { kind: 'connection_lost' }],
  [
    'a held back install, whatever else',
    { ...connected, installDeferred: { retryAfterSeconds: 9, retrying: true } },
    { kind: 'blocked', reason: 'rate_limited', retryAfterSeconds: 9, isRetrying: true },
  ],
  [
    'several workspaces after a refusal',
    {
      ...nothing,
      workspaces: [workspace('A'), workspace('B')],
      approvalDenied: { slackTeamId: 'A', workspaceName: null, deniedAtMs: 1 },
    },
    { kind: 'choose_workspace', latestDenial: { slackTeamId: 'A' } },
  ],
])('the Slack step for %s', (_, state, step) => {
  expect(slackStepOfInstallState(state)).toMatchObject(step);
});

/** `world.state` is what the backend answers. */
function openFlow(state: SlackInstallState) {
  const clock = createManualClock();
  const world = { state };
  const desktop = {
    getOrvoBotSlackInstallState: vi.fn(async () => world.state),
    startOrvoBotSlackConnect: vi.fn(async () => ({ kind: 'started' as const, url: 'https://slack.example' })),
    installOrvoBotSlackApp: vi.fn(),
    reinstallOrvoBotSlackApp: vi.fn(),
    uninstallOrvoBotSlackApp: vi.fn(),
    openExternal: vi.fn(async () => {}),
  };
  const flow = createSlackAppFlow({ desktop, clock });
  onTestFinished(flow.dispose);
  const step = () => flow.session.get()?.step;
  const until = (kind: string) => vi.waitUntil(() => step()?.kind === kind, { interval: 1 });
  return { clock, world, desktop, flow, step, until };
}

test('the workspace that is authorised in the browser gets the app', async () => {
  const { clock, world, desktop, flow, step, until } = openFlow(nothing);
  flow.view({ agentId: 'bot' });
  await until('not_connected');
  flow.connectWorkspace();
  await until('awaiting_workspace');

  world.state = { ...nothing, workspaces: [workspace('A')] };
  desktop.installOrvoBotSlackApp.mockImplementation(async () => {
    world.state = connected;
    return { kind: 'installed', workspaceName: 'Acme' };
  });
  await clock.advance(3000);
  await until('connected');
  expect(desktop.installOrvoBotSlackApp).toHaveBeenCalledExactlyOnceWith({
    agentId: 'bot',
    slackTeamId: 'A',
  });
  expect(step()).toEqual({ kind: 'connected', workspaceName: 'Acme' });
});

test('removing the app from one Bot never removes it from the next one shown', async () => {
  const { clock, world, desktop, flow, until } = openFlow(connected);
  desktop.uninstallOrvoBotSlackApp.mockResolvedValue({ kind: 'not_connected', slackTeamId: 'A' });
  flow.view({ agentId: 'first' });
  await until('connected');
  await flow.disconnect();
  await until('reconnect_required');
  flow.reconnect();
  await until('awaiting_workspace');
  flow.view({ agentId: 'second' });
  world.state = { ...connected, workspaces: [workspace('A')] };
  await clock.advance(6000);
  await until('connected');
  expect(desktop.uninstallOrvoBotSlackApp).toHaveBeenCalledExactlyOnceWith({ agentId: 'first' });
});

test('an answer for one Bot never shows at another', async () => {
  const { desktop, flow, step, until } = openFlow(connected);
  const removal = Promise.withResolvers<object>();
  desktop.uninstallOrvoBotSlackApp.mockReturnValue(removal.promise);
  flow.view({ agentId: 'first' });
  await until('connected');
  const removing = flow.disconnect();
  flow.view({ agentId: 'second' });
  await until('connected');
  removal.resolve({ kind: 'unsupported_harness' });
  await removing;
  expect(step()?.kind).toBe('connected');
});

test('a move that nobody finishes in the browser leaves the app where it is', async () => {
  const { clock, flow, step, until } = openFlow(connected);
  flow.view({ agentId: 'bot' });
  await until('connected');
  flow.connectWorkspaceForMove();
  await until('awaiting_workspace');
  await clock.advance(10 * 60_000 + 3000);
  await until('connected');
  expect(step()).toMatchObject({ workspaceName: 'Acme' });
});

test('a workspace that another manager has connected meanwhile gets no app', async () => {
  const { clock, world, desktop, flow, step, until } = openFlow(connected);
  flow.view({ agentId: 'bot' });
  await until('connected');
  world.state = { ...connected, workspaces: [workspace('theirs')] };
  flow.connectWorkspaceForMove();
  await until('awaiting_workspace');
  await clock.advance(6000);
  expect(step()?.kind).toBe('awaiting_workspace');
  expect(desktop.installOrvoBotSlackApp).not.toHaveBeenCalled();
});

test('an app that was to move to one workspace doesn’t follow the user into another', async () => {
  const { clock, world, desktop, flow, until } = openFlow(connected);
  desktop.installOrvoBotSlackApp.mockResolvedValue({ kind: 'manager_reauth_required', slackTeamId: 'B' });
  flow.view({ agentId: 'bot' });
  await until('connected');
  flow.move('B');
  await until('reconnect_required');
  flow.reconnect();
  await until('awaiting_workspace');
  world.state = { ...connected, workspaces: [workspace('C')] };
  await clock.advance(3000);
  await until('connected');
  expect(desktop.installOrvoBotSlackApp).toHaveBeenCalledOnce();
});

test('checking an approval doesn’t install the app for a user who may only look', async () => {
  const { desktop, flow, until } = openFlow(pending);
  flow.view({ agentId: 'bot', canInstall: false });
  await until('pending_admin_approval');
  await flow.checkApproval('user');
  expect(desktop.installOrvoBotSlackApp).not.toHaveBeenCalled();
});

test.each<[string, SlackInstallState]>([
  ['a new app', pending],
  ['an update', { ...connected, pendingReinstallApproval: true }],
])('an admin’s consent to %s is noticed without a press', async (_, state) => {
  const { clock, world, desktop, flow, until } = openFlow(state);
  const ask = state === pending ? desktop.installOrvoBotSlackApp : desktop.reinstallOrvoBotSlackApp;
  ask.mockResolvedValue({ kind: 'ratelimited', retryAfterSeconds: null });
  flow.view({ agentId: 'bot' });
  await vi.waitUntil(() => ask.mock.calls.length === 1);
  ask.mockImplementation(async () => {
    world.state = connected;
    return { kind: state === pending ? 'installed' : 'updated', workspaceName: 'Acme' };
  });
  await clock.advance(20_000);
  await until('connected');
});

test.each<[string, SlackInstallState, SlackInstallState, string]>([
  ['update', { ...connected, needsManifestUpdate: true }, connected, 'connected'],
  ['move', connected, { ...connected, slackTeamId: 'B' }, 'connected'],
  ['removal', connected, nothing, 'not_connected'],
])('a refused %s is a failure, but a lost answer isn’t', async (kind, before, after, done) => {
  const { world, desktop, flow, step, until } = openFlow(before);
  flow.view({ agentId: 'bot' });
  await until('connected');
  const call = {
    update: desktop.reinstallOrvoBotSlackApp,
    move: desktop.installOrvoBotSlackApp,
    removal: desktop.uninstallOrvoBotSlackApp,
  }[kind]!;
  call.mockRejectedValueOnce(new Error('refused')).mockImplementation(async () => {
    world.state = after;
    throw new Error('lost');
  });
  if (kind === 'update') flow.reinstall();
  else if (kind === 'move') flow.move('B');
  else await flow.disconnect().catch(() => {});
  await until('failed');
  flow.retry();
  await until(done);
  expect(step()).not.toHaveProperty('needsManifestUpdate');
});

test('reconnecting to another workspace than the lost one shows a mismatch', async () => {
  const { clock, world, flow, until } = openFlow({ ...connected, appUnreachable: true });
  flow.view({ agentId: 'bot' });
  await until('connection_lost');
  flow.reconnect();
  await until('awaiting_workspace');
  world.state = { ...connected, appUnreachable: true, workspaces: [workspace('B')] };
  await clock.advance(3000);
  await until('workspace_mismatch');
});

test.each<[string, SlackInstallState, SlackInstallState, string]>([
  ['was removed by a colleague', connected, nothing, 'not_connected'],
  ['was refused by an admin', pending, { ...nothing, workspaces: [workspace('A')] }, 'ready'],
])('an app that %s meanwhile is no longer shown', async (_, before, after, now) => {
  const { world, desktop, flow, step, until } = openFlow(before);
  desktop.installOrvoBotSlackApp.mockResolvedValue({ kind: 'ratelimited', retryAfterSeconds: null });
  flow.view({ agentId: 'bot' });
  await vi.waitUntil(() => step()?.kind === slackStepOfInstallState(before).kind);
  world.state = after;
  flow.noteChange();
  await until(now);
});

test('a pending approval stays on screen when its check asks for a workspace', async () => {
  const { desktop, flow, step, until } = openFlow(pending);
  desktop.installOrvoBotSlackApp.mockResolvedValue({ kind: 'workspace_required', workspaces: [] });
  flow.view({ agentId: 'bot' });
  await until('pending_admin_approval');
  await vi.waitUntil(() => desktop.installOrvoBotSlackApp.mock.calls.length === 1);
  await flow.checkApproval('open');
  expect(desktop.installOrvoBotSlackApp).toHaveBeenCalledOnce();
  expect(step()?.kind).toBe('pending_admin_approval');
});

test('a retry after an admin’s refusal asks in the same workspace', async () => {
  const { desktop, flow, until } = openFlow(pending);
  const refusal = { kind: 'slack_rejected', slackError: 'app_approval_request_denied', appRemoved: true };
  desktop.installOrvoBotSlackApp.mockResolvedValue(refusal);
  flow.view({ agentId: 'bot' });
  await until('blocked');
  flow.retry();
  await until('blocked');
  expect(desktop.installOrvoBotSlackApp).toHaveBeenLastCalledWith({ agentId: 'bot', slackTeamId: 'A' });
});

test('a check still running for another Bot or an account that has left doesn’t hold up the next', async () => {
  const { desktop, flow, until } = openFlow(pending);
  desktop.installOrvoBotSlackApp.mockReturnValue(new Promise(() => {}));
  for (const [index, agentId] of ['first', 'second', 'second'].entries()) {
    flow.view({ agentId });
    await until('pending_admin_approval');
    await vi.waitUntil(() => desktop.installOrvoBotSlackApp.mock.calls.length === index + 1);
    if (agentId === 'second') flow.reset();
  }
});

test('an app’s page that stays open through a change of account shows the new account’s state', async () => {
  const { world, flow, until } = openFlow(nothing);
  flow.view({ agentId: 'bot' });
  await until('not_connected');
  flow.reset();
  expect(flow.session.get()).toBeNull();
  world.state = connected;
  flow.connect();
  await until('connected');
});

test('the notice about a forgotten app outlasts reads that fail while offline', async () => {
  const { world, desktop, flow, until } = openFlow({ ...connected, appUnreachable: true });
  flow.view({ agentId: 'bot' });
  await until('connection_lost');
  desktop.uninstallOrvoBotSlackApp.mockImplementation(async () => {
    world.state = nothing;
    return { kind: 'removed', forgotten: { workspaceName: 'Acme' } };
  });
  const offline = new Error('offline');
  desktop.getOrvoBotSlackInstallState.mockRejectedValueOnce(offline).mockRejectedValueOnce(offline);
  await flow.forget();
  flow.retry();
  await until('failed');
  flow.noteReconnect();
  await until('not_connected');
  expect(flow.notices.get()).toEqual({ kind: 'forgotten', workspaceName: 'Acme' });
});

test('an app is added once, however often asked, and counts as added even if that can’t be read back', async () => {
  const { desktop, flow, step, until } = openFlow({ ...nothing, workspaces: [workspace('A')] });
  flow.view({ agentId: 'bot' });
  await until('ready');
  desktop.installOrvoBotSlackApp.mockResolvedValue({ kind: 'installed', workspaceName: 'Acme' });
  desktop.getOrvoBotSlackInstallState.mockRejectedValue(new Error('offline'));
  flow.install('A');
  flow.install('A');
  await until('connected');
  expect(desktop.installOrvoBotSlackApp).toHaveBeenCalledOnce();
  expect(step()).toEqual({ kind: 'connected', workspaceName: 'Acme' });

  const readLate = { ...connected, workspaces: [workspace('B')] };
  desktop.getOrvoBotSlackInstallState.mockResolvedValue(readLate);
  flow.noteReconnect();
  await vi.waitUntil(() => flow.installState.get() === readLate);
});
