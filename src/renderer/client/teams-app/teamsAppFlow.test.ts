import { expect, onTestFinished, test, vi } from 'vitest';
import { TEAMS_SERVER_NOT_READY, type TeamsInstallState } from '../../../contracts/host/teamsApp.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { teamsIntegrationStepOf } from './steps.ts';
import { createTeamsAppFlow } from './teamsAppFlow.ts';
import { notConnected } from './testing/notConnected.ts';

const tenantOf = (tenantId: string, managerAuthUpdatedAtMs = 1) => ({
  tenantId,
  displayName: tenantId,
  ownerConsent: true,
  managerAuthUpdatedAtMs,
});
const team = { teamId: 't', displayName: 'Studio', rscGranted: true, installedAtMs: 5 };
const answering = {
  connected: true,
  reason: null,
  adminConsentUrl: null,
  teamsAppUrl: null,
  suggestAddToTeam: false,
  readyToAdd: false,
};
const ready: TeamsInstallState = { ...notConnected, status: 'connected', ownerTenants: [tenantOf('A')] };
const installed: TeamsInstallState = {
  ...ready,
  status: 'installed',
  tenant: { tenantId: 'A', displayName: 'A' },
  botStatus: answering,
};

test.each<[string, Partial<TeamsInstallState>, object]>([
  ['a due update that nothing more is known of', { status: 'update_pending' }, { kind: 'update_pending' }],
  [
    'a due update that is known',
    { status: 'update_pending', definitionUpdateNeeded: true },
    { kind: 'installed', needsDefinitionUpdate: true },
  ],
  ['a Bot that still answers for an app that is gone', { status: 'removed' }, { kind: 'not_connected' }],
  [
    'a rule, with a page that is only for consent',
    { botStatus: { ...answering, connected: false, reason: 'admin_policy', adminConsentUrl: 'https://a' } },
    { kind: 'teams_not_connected', reason: 'admin_policy', adminConsentUrl: null },
  ],
  [
    'a backend that knows no such app',
    { status: 'unavailable', botStatus: null, failureReason: TEAMS_SERVER_NOT_READY },
    { kind: 'unavailable', reason: 'server_not_ready' },
  ],
  [
    'a refusal',
    { status: 'app_created', botStatus: null, rejectionNote: 'Not now' },
    { kind: 'failed', code: 'orvo-bot-teams/rejected', note: 'Not now' },
  ],
  [
    'an update that failed before',
    { status: 'update_pending', botStatus: null, failureReason: 'It broke' },
    { kind: 'update_pending', warning: 'It broke' },
  ],
])('the Teams step for %s', (_, state, step) => {
  expect(teamsIntegrationStepOf({ ...installed, ...state })).toMatchObject(step);
});

/** `world.state` is what the backend answers. */
async function openFlow(state: TeamsInstallState) {
  const clock = createManualClock();
  const world = { state };
  const desktop = {
    getOrvoBotTeamsInstallState: vi.fn(async () => world.state),
    startOrvoBotTeamsConnect: vi.fn(async () => ({
      consentUrl: 'https://microsoft.example',
      nonce: 'nonce',
      adminConsentUrl: 'https://microsoft.example/admin',
    })),
    installOrvoBotTeamsApp: vi.fn(),
    reinstallOrvoBotTeamsApp: vi.fn(),
    uninstallOrvoBotTeamsApp: vi.fn(),
    disconnectOrvoBotTeamsAccount: vi.fn(),
    openExternal: vi.fn(async () => {}),
  };
  const flow = createTeamsAppFlow({ desktop, clock });
  onTestFinished(flow.dispose);
  const release = flow.view({ agentId: 'bot' });
  const step = () => flow.session.get()?.step;
  await vi.waitUntil(() => step()?.kind !== 'loading', { interval: 1 });
  return { clock, world, desktop, flow, step, release };
}

test('the account that comes back from the browser is reviewed, and then gets the app', async () => {
  const { clock, world, desktop, flow, step } = await openFlow(notConnected);
  await flow.install();
  expect(step()).toEqual({ kind: 'ask_admin_role' });
  await flow.connectAccount({ isAdmin: false });
  expect(step()).toMatchObject({ kind: 'connecting' });
  const account = { tenantId: 'A', username: 'ada@a', hasAdminConsent: false };
  world.state = { ...ready, connectedAccount: account };
  await clock.advance(3000);
  expect(step()).toMatchObject({ kind: 'review_account', account, tenant: { displayName: 'A' } });

  desktop.installOrvoBotTeamsApp.mockResolvedValue({ kind: 'provisioning' });
  await flow.confirmAccount();
  expect(desktop.installOrvoBotTeamsApp).toHaveBeenCalledExactlyOnceWith({
    agentId: 'bot',
    tenantId: 'A',
    installPersonal: true,
    consentNonce: 'nonce',
  });
  expect(step()).toEqual({ kind: 'installing' });
  world.state = installed;
  await clock.advance(3000);
  expect(step()).toMatchObject({ kind: 'installed' });
});

test('an account connected before counts as the user’s answer only once it is authorised again', async () => {
  const account = { tenantId: 'A', username: 'ada@a', hasAdminConsent: false };
  const { clock, world, flow, step } = await openFlow({ ...ready, connectedAccount: account });
  await flow.connectAccount({ isAdmin: false });
  await clock.advance(6000);
  expect(step()).toMatchObject({ kind: 'connecting' });
  world.state = { ...world.state, ownerTenants: [tenantOf('A', 2)] };
  await clock.advance(3000);
  expect(step()).toMatchObject({ kind: 'review_account', account });
});

test('a refused consent says why, with the page on which an admin may allow it', async () => {
  const { clock, world, flow, step } = await openFlow(notConnected);
  await flow.connectAccount({ isAdmin: true });
  world.state = { ...notConnected, consentResult: 'consent_required' };
  await clock.advance(3000);
  expect(step()).toMatchObject({
    code: 'orvo-bot-teams/admin-approval-required',
    refusal: { adminScopes: true, adminConsentUrl: 'https://microsoft.example/admin' },
  });
});

test('among several organizations, the chosen one gets the app at once', async () => {
  const { desktop, flow, step } = await openFlow({ ...ready, ownerTenants: [tenantOf('A'), tenantOf('B')] });
  await flow.install();
  expect(step()).toMatchObject({ kind: 'choose_tenant' });
  expect(desktop.installOrvoBotTeamsApp).not.toHaveBeenCalled();
  desktop.installOrvoBotTeamsApp.mockResolvedValue({ kind: 'pending_admin_approval' });
  await flow.chooseTenant('B');
  expect(desktop.installOrvoBotTeamsApp).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ tenantId: 'B' }),
  );
  expect(step()).toMatchObject({ kind: 'pending_admin_approval' });
});

test('an install counts as done if Teams has the Bot, even if the answer is a refusal', async () => {
  const { world, desktop, flow, step } = await openFlow(ready);
  desktop.installOrvoBotTeamsApp.mockImplementation(async () => {
    world.state = installed;
    return { kind: 'rejected', note: 'No' };
  });
  await flow.install();
  expect(step()).toMatchObject({ kind: 'installed' });
});

test('checking an approval doesn’t ask again when the admin has just refused', async () => {
  const { world, desktop, flow, step } = await openFlow({ ...ready, status: 'pending_admin_approval' });
  world.state = { ...ready, status: 'app_created', rejectionNote: 'Not now' };
  await flow.checkApproval();
  expect(step()).toMatchObject({ code: 'orvo-bot-teams/rejected', note: 'Not now' });
  expect(desktop.installOrvoBotTeamsApp).not.toHaveBeenCalled();
});

test.each([
  ['install', ready, installed, 'installed'],
  ['reinstall', { ...installed, definitionUpdateNeeded: true }, installed, 'installed'],
  ['uninstall', installed, ready, 'not_connected'],
  ['disconnect', ready, notConnected, 'not_connected'],
] as const)(
  'a refused %s is a failure, but a lost answer to it isn’t',
  async (operation, before, after, done) => {
    const { world, desktop, flow, step } = await openFlow(before);
    const call = {
      install: desktop.installOrvoBotTeamsApp,
      reinstall: desktop.reinstallOrvoBotTeamsApp,
      uninstall: desktop.uninstallOrvoBotTeamsApp,
      disconnect: desktop.disconnectOrvoBotTeamsAccount,
    }[operation];
    call.mockRejectedValueOnce(new Error('refused'));
    await flow[operation]('A');
    expect(step()).toMatchObject({ kind: 'failed', operation });
    call.mockImplementation(async () => {
      world.state = after;
      throw new Error('lost');
    });
    await flow[operation]('A');
    expect(step()).toMatchObject({ kind: done });
  },
);

test('an install stays on the screen until the backend’s state shows it too', async () => {
  const { clock, world, desktop, flow, step } = await openFlow(ready);
  const { tenant } = installed;
  desktop.installOrvoBotTeamsApp.mockResolvedValue({ kind: 'installed', tenant, installedTeams: [team] });
  await flow.install();
  await clock.advance(9000);
  expect(step()).toMatchObject({ kind: 'installed' });
  world.state = installed;
  await clock.advance(6000);
  expect(step()).toMatchObject({ installedTeams: [team] });
  await clock.advance(3000);
  expect(step()).toMatchObject({ installedTeams: [] });
});

test('a reading that comes late doesn’t hide a newer one', async () => {
  const { world, desktop, flow, step } = await openFlow(ready);
  const late = Promise.withResolvers<TeamsInstallState>();
  desktop.getOrvoBotTeamsInstallState.mockReturnValueOnce(late.promise);
  const first = flow.refresh();
  world.state = installed;
  await flow.refresh();
  late.resolve(ready);
  await first;
  expect(step()).toMatchObject({ kind: 'installed' });
});

test('a read begun before the user’s last step doesn’t take them back', async () => {
  const { desktop, flow, step } = await openFlow(notConnected);
  for (const end of ['resolve', 'reject'] as const) {
    const late = Promise.withResolvers<TeamsInstallState>();
    desktop.getOrvoBotTeamsInstallState.mockReturnValueOnce(late.promise);
    const reading = flow.refresh();
    await flow.install();
    if (end === 'resolve') late.resolve(notConnected);
    else late.reject(new ClientError({ code: 'refused', boundary: 'host', retry: null }));
    await reading;
    expect(step()).toEqual({ kind: 'ask_admin_role' });
    flow.cancelConnect();
  }
});

test('an install or uninstall that worked doesn’t count as failed because it can’t be read back', async () => {
  const { world, desktop, flow, step } = await openFlow(installed);
  const failOnce = () => desktop.getOrvoBotTeamsInstallState.mockRejectedValueOnce(new Error('away'));
  desktop.uninstallOrvoBotTeamsApp.mockResolvedValue({ kind: 'removed' });
  failOnce();
  await flow.uninstall();
  expect(step()).toMatchObject({ kind: 'failed', operation: 'load' });
  world.state = ready;
  flow.cancelConnect();
  await vi.waitUntil(() => step()?.kind === 'not_connected', { interval: 1 });
  desktop.installOrvoBotTeamsApp.mockResolvedValue({ kind: 'pending_admin_approval' });
  failOnce();
  await flow.install();
  expect(step()).toMatchObject({ kind: 'pending_admin_approval' });
});

test('an answer for one Bot never shows at another', async () => {
  const { world, desktop, flow, step, release } = await openFlow(installed);
  const removal = Promise.withResolvers<object>();
  desktop.uninstallOrvoBotTeamsApp.mockReturnValue(removal.promise);
  const removing = flow.uninstall();
  const releaseDialog = flow.view({ agentId: 'other' });
  await vi.waitUntil(() => step()?.kind === 'installed', { interval: 1 });
  world.state = notConnected;
  removal.resolve({ kind: 'removed', catalogRemovalPendingAdmin: true });
  await removing;
  expect(flow.session.get()).toMatchObject({ agentId: 'other', step: { kind: 'installed' } });
  expect(flow.session.get()).not.toHaveProperty('removalNotice');
  releaseDialog();
  expect(flow.session.get()?.agentId).toBe('bot');
  release();
  expect(flow.session.get()).toBeNull();
});

test('after disconnecting, the user is told what stays installed, and asked for the account next time', async () => {
  const { world, desktop, flow, step } = await openFlow(installed);
  desktop.disconnectOrvoBotTeamsAccount.mockResolvedValue({ stillInstalledAgentIds: ['bot'] });
  world.state = { ...ready, ownerTenants: [tenantOf('B')] };
  await flow.disconnect('A');
  expect(flow.session.get()?.disconnectNotice).toMatchObject({ tenant: { displayName: 'A' } });
  await flow.install();
  expect(step()).toEqual({ kind: 'ask_admin_role' });
  await flow.connectAccount({ isAdmin: false });
  expect(desktop.startOrvoBotTeamsConnect).toHaveBeenCalledWith(
    expect.objectContaining({ forceAccountSelection: true }),
  );
});
