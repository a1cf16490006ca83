import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createSignedInAccount } from '../../accounts/signedInAccount.ts';
import { createOrvoBotClientSet, type OrvoBot } from './orvoBot.ts';
import { slackLinkHandlers } from './slackLinkHandlers.ts';

const BOT = botIds.server;
let bench: BackendBench;
let slack: OrvoBot['slack'];
beforeEach(async () => {
  bench = await openBackendBench();
  const { access } = bench;
  ({ slack } = createOrvoBotClientSet({
    access,
    photoOf: () => null,
    clock: realClock,
    language: () => 'en',
    websiteUrl: 'https://www.example.test',
  }));
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

/** Answers a page of Slack's as its user would. */
async function answer(url: string | null, value: string) {
  const page = new URL(url ?? '');
  const fields = new URLSearchParams(page.hash.slice(1));
  fields.set('answer', value);
  const { origin } = page;
  await fetch(`${origin}${page.pathname}`, { method: 'POST', body: fields, headers: { origin } });
}
async function authorise(workspace: string) {
  const start = await slack.startConnect(BOT);
  if (start.kind !== 'started') throw new Error(start.kind);
  await answer(start.url, workspace);
}
const install = (slackTeamId: string | null, options = {}) =>
  slack.install({ agentId: BOT, slackTeamId, ...options });

test('an app goes to a workspace, moves to another, and is removed', async () => {
  expect(await slack.getInstallState(botIds.box)).toMatchObject({ status: 'unsupported_harness' });
  expect(await install('T0HARBOUR')).toEqual({ kind: 'not_connected', slackTeamId: 'T0HARBOUR' });
  await authorise('cancel');
  expect(await slack.getInstallState(BOT)).toMatchObject({
    status: 'not_connected',
    connectFailure: { kind: 'cancelled', slackTeamId: null },
  });
  await authorise('T0HARBOUR');
  expect(await install(null)).toMatchObject({ kind: 'workspace_required' });
  expect(await install('T0HARBOUR')).toEqual({ kind: 'installed', workspaceName: 'Harbour Studio' });
  expect(await slack.getInstallState(BOT)).toMatchObject({
    status: 'connected',
    workspaceName: 'Harbour Studio',
    connectFailure: null,
  });

  await authorise('T0TIDEWATER');
  expect(await install('T0TIDEWATER')).toEqual({ kind: 'install_conflict' });
  expect(await install('T0TIDEWATER', { replaceExistingApp: true })).toMatchObject({
    kind: 'ratelimited',
    retryAfterSeconds: 20,
  });
  expect(await slack.uninstall({ agentId: BOT })).toEqual({ kind: 'removed', forgotten: null });
});

test('an admin can refuse an installation, and approve it the second time', async () => {
  await authorise('T0COASTPATH');
  const pending = { kind: 'pending_admin_approval', slackTeamId: 'T0COASTPATH' };
  expect(await install('T0COASTPATH')).toMatchObject({ ...pending, approvalRequestFiled: false });
  const ask = async () => answer((await slack.getInstallState(BOT)).oauthAuthorizeUrl, 'send');
  await ask();
  expect(await install(null)).toMatchObject({
    ...pending,
    approvalRequestFiled: true,
    approvalRequestFiledAtMs: expect.any(Number),
  });
  await answer((await slack.getInstallState(BOT)).oauthAuthorizeUrl, 'deny');
  expect(await install(null)).toMatchObject({ kind: 'slack_rejected', appRemoved: true });
  expect(await slack.getInstallState(BOT)).toMatchObject({
    status: 'not_connected',
    approvalDenied: { workspaceName: 'Coast Path Volunteers' },
  });

  await install('T0COASTPATH');
  await answer((await slack.getInstallState(BOT)).oauthAuthorizeUrl, 'approve');
  expect(await slack.getInstallState(BOT)).toMatchObject({ status: 'connected', approvalDenied: null });
});

test('Slack is linked for the user’s own team, even before they have selected one', async () => {
  const { access, cloud } = bench;
  const account = createSignedInAccount({
    getStatus: bench.auth.getStatus,
    access,
    texts: englishTexts.forPages,
  });
  const { getSlackLinkUrl } = slackLinkHandlers({ account, websiteUrl: 'https://www.example.test' });
  const teams = [
    { id: 6, name: 'Group', isDirectMember: false },
    { id: 7, name: 'Acme' },
  ];
  await cloud.control.setTeams({ email: 'ada@example.test', teams });
  await getSlackLinkUrl();
  expect((await cloud.control.calls({ call: 'GetSlackInstallUrl' })).at(-1)?.body).toMatchObject({
    teamId: 7,
  });
});
