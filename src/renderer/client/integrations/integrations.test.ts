import { expect, test, vi } from 'vitest';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { NO_ATTEMPTS, type SignInEvent, stepSignInAttempts } from './signInAttempts.ts';
import { createSlackUnlinkSettle } from './slackUnlinkSettle.ts';

async function open(host = createTestHost()) {
  return { host, ...(await openTestClient(host, createManualClock())) };
}

test('an unlinked workspace stays out of a stale list for ten seconds, unless it is linked anew', async () => {
  const clock = createManualClock();
  const onRelinked = vi.fn<() => void>();
  const unlinks = createSlackUnlinkSettle({ clock, onRelinked });
  const shown = (links: Record<string, number>) =>
    unlinks
      .settle({
        workspaces: Object.entries(links).map(([slackTeamId, linkedAt]) => ({ slackTeamId, linkedAt })),
      })
      .workspaces.map(({ slackTeamId }) => slackTeamId);

  unlinks.noteUnlinked('a', 1);
  unlinks.noteUnlinked('b', 1);
  expect(shown({ a: 1, b: 2, c: 1 })).toEqual(['b', 'c']);
  expect(onRelinked).toHaveBeenCalledOnce();
  await clock.advance(10_000);
  expect(shown({ a: 1 })).toEqual(['a']);

  unlinks.noteAllUnlinked();
  expect(shown({ a: 1, b: 2, c: clock.now() + 1 })).toEqual(['c']);
  await clock.advance(10_000);
  expect(shown({ a: 1 })).toEqual(['a']);
});

test('an app shows its own page, though another Bot has an entry of the same id', async () => {
  const { host, client } = await open();
  host.coordinatorOf('ada').answers.readMcpAppResource = ({ agentId }) => ({
    document: { resourceUri: 'ui://app', html: `The app of ${String(agentId)}` },
  });
  host.handlers.stageMcpAppDocument = ({ html }) => ({ frameUrl: html, activationKey: '' });
  for (const agentId of ['juniper', 'wren', 'juniper'])
    expect(await client.mcpApps.open({ agentId, entryId: 'e1' }, 'ui://app', {})).toMatchObject({
      address: `The app of ${agentId}`,
    });
});

const opened = (attempt: number): SignInEvent[] => [
  { kind: 'click', attempt },
  { kind: 'minted', attempt, state: `s${attempt}` },
  { kind: 'opened', attempt },
];

test.each<[string, SignInEvent[], boolean]>([
  [
    'the only attempt fails',
    [
      { kind: 'click', attempt: 1 },
      { kind: 'failed', attempt: 1 },
    ],
    true,
  ],
  [
    'a second click fails while the first link is open',
    [...opened(1), { kind: 'click', attempt: 2 }, { kind: 'failed', attempt: 2 }],
    false,
  ],
  ['a link of nobody’s ends', [...opened(1), { kind: 'ended', state: 'other' }], true],
  [
    'an old link ends during a new wait',
    [
      ...opened(1),
      ...opened(2),
      { kind: 'connected', state: 's2' },
      ...opened(3),
      { kind: 'ended', state: 's1' },
    ],
    false,
  ],
])('whether a wait ends when %s', (_, events, endsWait) => {
  expect(events.reduce(stepSignInAttempts, { ...NO_ATTEMPTS, endsWait: false }).endsWait).toBe(endsWait);
});

test('listeners are polled only while watched, and a new connection raises its revision', async () => {
  const { host, client, clock } = await open();
  const { answers, calls } = host.coordinatorOf('ada');
  let isConnected = false;
  answers.getListenerIntegrations = () => ({ integrations: [{ platform: 'slack', isConnected }] });
  const store = client.listenerIntegrations;
  const stop = store.snapshots.subscribe(() => {});
  await vi.waitUntil(() => shownValue(store.snapshots.get()));
  isConnected = true;
  await clock.advance(5000);
  await vi.waitUntil(() => store.connectionRevisions.get().get('slack') === 1);
  expect(store.isConnectObservable('slack')).toBe(false);

  stop();
  await clock.advance(60_000);
  await client.source.listAgents();
  expect(calls.filter((call) => call === 'getListenerIntegrations')).toHaveLength(2);
});

test('a sign-in link completes the sign-in even after a restart, once, and only for its own account', async () => {
  const state = `mivren_orvo_bot_gitlab_v1.${'0a'.repeat(16)}.${'1b'.repeat(16)}`;
  const answer = { state, code: 'c' };
  const { host, client } = await open();
  host.handlers.openExternal = () => null;
  host.coordinatorOf('ada').answers.getListenerConnectUrl = () => ({ url: 'https://gitlab.example', state });
  for (const slot of ['ada', 'bob'])
    host.coordinatorOf(slot).answers.completeGithubConnect = () => ({ isConnected: true });
  await client.listenerIntegrations.connectPlatform('gitlab');

  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  const bobs = await open(host);
  expect(await bobs.client.listenerIntegrations.completeCodeHostSignIn(answer)).toBe('not-ours');
  host.signIn('ada');
  await vi.waitUntil(() => bobs.client.accountSlot.get() === 'ada');
  const { listenerIntegrations } = (await open(host)).client;
  expect(await listenerIntegrations.completeCodeHostSignIn(answer)).toBe('connected');
  expect(await listenerIntegrations.completeCodeHostSignIn(answer)).toBe('not-ours');
  expect(host.coordinatorOf('bob').calls).not.toContain('completeGithubConnect');
});

test('an unfinished sign-in times out, and a late refusal also shows in the window that began it', async () => {
  const state = `mivren_orvo_bot_github_v1.${'0a'.repeat(16)}.${'1b'.repeat(16)}`;
  const { host, client, clock } = await open();
  host.handlers.openExternal = () => null;
  host.coordinatorOf('ada').answers.getListenerConnectUrl = () => ({ url: 'https://github.example', state });
  await client.listenerIntegrations.connectPlatform('github');
  const signIn = () => client.listenerIntegrations.signIns.get().get('github');
  expect(signIn()).toBe('waiting');
  await clock.advance(2 * 60_000);
  expect(signIn()).toBe('timedOut');
  const main = (await open(host)).client.listenerIntegrations;
  expect(await main.completeCodeHostSignIn({ state, error: 'access_denied' })).toBe('refused');
  await vi.waitUntil(() => signIn() === 'refused');
});

test('the permissions of computer use are asked for until both are given', async () => {
  const { host, client, clock } = await open();
  let reads = 0;
  host.handlers.readComputerUsePermissions = () => ({
    accessibility: true,
    screenRecording: ++reads >= 3,
    macAccount: 'unknown',
  });
  client.computerUsePermissions.watch();
  const release = client.computerUsePermissions.watch();
  release();
  release();
  await clock.advance(60_000);
  expect(reads).toBe(3);
});

test('three logos are kept for the next start, and none if the list has a malformed one', async () => {
  const { host, client } = await open();
  const logos = ['a', 'b', 'c', 'd'].map((key) => ({ key, name: key, iconId: key }));
  const isStored = () => [...host.stored.keys()].some((key) => key.includes('connect-logos'));
  client.connectLogos.remember(logos);
  await vi.waitUntil(isStored);

  const next = (await open(host)).client.connectLogos;
  expect(next.snapshots.get()).toEqual(logos.slice(0, 3));
  next.remember([...logos, { key: 'e', name: 'without an icon' }]);
  await vi.waitUntil(() => !isStored());
  expect(next.snapshots.get()).toBeNull();
});

test('access to Messages granted while the account changes isn’t granted to the next one', async () => {
  const host = createTestHost();
  const stored = Promise.withResolvers<object>();
  const [store, enable] = [vi.fn(() => stored.promise), vi.fn()];
  Object.assign(host.handlers, {
    setMessagesCapabilities: store,
    updateCurrentMachineMessagesEnabled: enable,
  });
  const { client } = await openTestClient(host, createManualClock());
  const allowed = { read: true, send: false };
  const allowing = client.messagesAccess.setCapabilities(allowed);
  await vi.waitFor(() => expect(store).toHaveBeenCalled());
  host.signIn('bob');
  await expect(allowing).rejects.toThrow();
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  stored.resolve(allowed);
  expect(enable).not.toHaveBeenCalled();
});
