import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createSession } from '../../root/session.ts';
import { blankRow } from '../../roster/agentRow.ts';
import { openTestClient } from '../../testing/testClient.ts';
import { createTestHost } from '../../testing/testHost.ts';
import { malformedReplyFailure, transportFailure } from '../../transport/failures.ts';
import { createFirstRunStore } from './firstRunStore.ts';
import { createOnboardingProvisioner } from './onboardingBot.ts';
import { stageOnboardingBot } from './stageOnboardingBot.ts';

const unreachable = () => Promise.reject(transportFailure('countAgents', 'No way through.', 'network'));
const settle = () => createManualClock().advance(0);

function open(given: { seen?: boolean; device?: boolean; count?: () => Promise<number> } = {}) {
  const world = { seen: false, device: false, count: async () => 0, ...given };
  const marked: (string | null)[] = [];
  const store = createFirstRunStore({
    desktop: {
      getOnboardingSeen: async () => world.seen,
      async setOnboardingSeen({ accountSlot }) {
        marked.push(accountSlot);
        return 'noted';
      },
    },
    source: { countAgents: () => world.count() },
    device: { isOnboarded: async () => world.device, markOnboarded: () => void (world.device = true) },
    reports: { reportOnboardingStep() {}, reportOnboardingCompleted() {}, reportOnboardingAttribution() {} },
  });
  const place = () => {
    const phase = store.snapshots.get();
    return phase.kind === 'onboarding' ? phase.entry.kind : phase.kind;
  };
  const signIn = (slot: string | null) => {
    store.noteAccount(slot);
    return settle();
  };
  return { store, world, marked, place, signIn };
}

test.each([
  ['that was shown around before', { seen: true }, 'shell', []],
  ['with Bots', { count: async () => 2 }, 'shell', ['ada']],
  ['that is new', {}, 'onboarding', []],
  ['that is new on a used computer', { device: true }, 'setup', []],
  ['whose box is out of reach', { count: unreachable }, 'shell', []],
  ['whose box talks nonsense', { count: () => Promise.reject(malformedReplyFailure('?')) }, 'failed', []],
])('an account %s lands at “$2”', async (_, given, landing, marks) => {
  const { signIn, place, marked } = open(given);
  await signIn('ada');
  expect([place(), marked]).toEqual([landing, marks]);
});

test('a returning user who signs in at the gate reaches the shell, and after signing out does so without a probe', async () => {
  const { store, signIn, place } = open({ seen: true });
  store.noteAccount(null);
  expect(place()).toBe('sign-in');
  await signIn('ada');
  expect(place()).toBe('shell');
  await signIn(null);
  store.noteAccount('ada');
  expect(place()).toBe('shell');
  await signIn(null);
  store.noteAccount('bob');
  expect(place()).toBe('checking');
});

test('a sign-in during onboarding counts only once it is known that the user has no Bots', async () => {
  const count = Promise.withResolvers<number>();
  const { store, signIn } = open({ count: () => count.promise });
  store.noteAccount(null);
  await signIn('ada');
  expect(store.snapshots.get()).toMatchObject({ kind: 'onboarding', isSignedIn: false });
  count.resolve(0);
  await settle();
  expect(store.snapshots.get()).toMatchObject({ kind: 'onboarding', isSignedIn: true });
});

test('a provisional shell is confirmed once the box answers, and finishing marks account and computer', async () => {
  const { store, world, marked, signIn, place } = open({ count: unreachable });
  await signIn('ada');
  world.count = async () => 0;
  store.noteReconnect();
  await settle();
  expect(place()).toBe('onboarding');
  store.completeOnboarding();
  expect([place(), marked, world.device]).toEqual(['shell', ['ada'], true]);
});

test('a late count of one account’s Bots changes nothing for the next', async () => {
  const late = Promise.withResolvers<number>();
  const { world, marked, signIn, place } = open({ count: () => late.promise });
  await signIn('ada');
  world.count = () => new Promise(() => {});
  await signIn('bob');
  late.resolve(3);
  await settle();
  expect([place(), marked]).toEqual(['probing', []]);
});

test('a user with Bots reaches the shell even if the onboarding probe hangs', async () => {
  const host = createTestHost();
  host.handlers.getOnboardingSeen = () => new Promise(() => {});
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.firstRun.snapshots.get().kind === 'shell');
});

test('every retry asks for the same Bot, and none is made for the next account', async () => {
  const clock = createManualClock();
  const asked: string[] = [];
  const world = { isReachable: false };
  const account = new AbortController();
  const provisioner = createOnboardingProvisioner({
    clock,
    roster: {
      async createAgentFromTemplate({ agentId }) {
        asked.push(agentId);
        return world.isReachable ? { agent: blankRow(agentId) } : unreachable();
      },
    },
  });
  const provision = async (meanwhile = () => {}) => {
    const result = provisioner.provision({ accountSlot: 'ada', account: account.signal });
    await clock.advance(0);
    meanwhile();
    await clock.advance(10_000);
    return result;
  };

  const agentId = provisioner.reserve('ada');
  expect(await provision()).toMatchObject({ kind: 'failed' });
  expect(await provision(() => (world.isReachable = true))).toEqual({ kind: 'created', agentId });
  expect(asked).toEqual(Array(5).fill(agentId));

  world.isReachable = false;
  expect(await provision(() => account.abort())).toEqual({ kind: 'account-changed' });
  expect(asked).toHaveLength(6);
});

test.each([
  [false, 'noted', 'staged'],
  [true, 'noted', 'already-onboarded'],
  [true, 'moved', 'signed-away'],
] as const)(
  'with the account onboarded: %s, and marking %s, staging ends as “%s”',
  async (isOnboarded, marking, kind) => {
    const state = { isRunning: false, accountSlot: 'bob', agentId: 'bobs-bot' };
    const { session, enterAccount } = createSession();
    enterAccount('ada');
    const stage = () =>
      stageOnboardingBot(state, {
        session,
        beginMarkSeen: () => async () => marking,
        isAccountOnboarded: async () => isOnboarded,
        reserveBot: () => 'adas-bot',
      });
    const results = await Promise.all([stage(), stage()]);
    expect(results.map((result) => result.kind)).toEqual([kind, 'already-running']);
    expect(state.agentId).toBe(kind === 'staged' ? 'adas-bot' : null);
  },
);
