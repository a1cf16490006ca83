import { expect, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import { type AgentRow, blankRow } from '../roster/agentRow.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import type { EntriesFeedObserver } from '../transcript/entriesFeed.ts';
import { executeInAppAction } from './execute.ts';
import type { Opening } from './openUnasked.ts';
import { createActInAppWatcher, createOpenInAppWatcher, type InAppWatcherDeps } from './watchers.ts';

interface Scene {
  deps?: Partial<InAppWatcherDeps>;
  agent?: Partial<AgentRow>;
  sessionId?: string;
  appended?: object;
  entry?: object;
  asks?: object;
}

const actTwice = async ({ sessionId = '', asks = { act: { id: 'any' } }, ...scene }: Scene) => {
  const observers: EntriesFeedObserver[] = [];
  const outcomes: string[] = [];
  const acted = vi.fn(async () => 'applied' as const);
  const deps: InAppWatcherDeps = {
    transcript: { observeEntriesFeed: (observer) => (observers.push(observer), () => {}) },
    selection: { readCurrentAgentId: () => 'bot', readCurrentSessionId: () => sessionId },
    roster: { agentNow: (id) => ({ ...blankRow(id), ...scene.agent }) },
    isEnabled: () => true,
    isDocumentVisible: () => true,
    onOutcome: (outcome) => outcomes.push(outcome),
    ...scene.deps,
  };
  createActInAppWatcher({ ...deps, execute: acted });
  createOpenInAppWatcher({ ...deps, open: () => void acted() });
  const entry: TranscriptEntry = {
    id: 'e',
    kind: 'send-message',
    message: { type: 'text', content: '', ...asks },
    ...scene.entry,
  };
  for (const observer of [...observers, ...observers])
    observer.onAppended?.({ agentId: 'bot', sessionId, entry, arrival: 'live', ...scene.appended });
  await vi.waitUntil(() => outcomes.length === 2, { interval: 1 });
  return { outcomes: [...new Set(outcomes)].sort().join(' '), runs: acted.mock.calls.length };
};

test.each<[string, number, Scene]>([
  ['applied repeat', 1, {}],
  ['applied repeat', 1, { sessionId: 'mine/task:1', agent: { viewerSessionId: 'mine' } }],
  ['disabled', 0, { deps: { isEnabled: () => false } }],
  ['not-selected', 0, { appended: { sessionId: 'task:1' } }],
  ['not-selected', 0, { appended: { agentId: 'other' } }],
  ['wake', 0, { entry: { wake: {} } }],
  ['group', 0, { agent: { isGroup: true } }],
  ['other-viewer', 0, { sessionId: 'theirs', agent: { viewerSessionId: 'mine' } }],
  ['other-viewer', 0, { agent: { viewerIsOwner: false, viewerSessionId: 'mine' } }],
  ['hidden', 0, { deps: { isDocumentVisible: () => false } }],
  ['stale', 0, { appended: { arrival: undefined } }],
  ['opened repeat', 1, { asks: { open: { url: 'orvobot://app/v1/settings?id=theme' } } }],
  ['invalid', 0, { asks: { open: { url: 'orvobot://app/v1/create-team-bot' } } }],
])('a request that comes twice gives %s, and runs %i times (%#)', async (outcomes, runs, scene) => {
  expect(await actTwice(scene)).toEqual({ outcomes, runs });
});

async function openExecutor() {
  const { client } = await openTestClient(createTestHost(), realClock);
  const openLink = vi.fn<(link: AppLink, opening: Opening) => void>();
  const isUserWriting = vi.fn(() => false);
  const context = {
    client,
    affordances: client.botActions,
    settingLabel: String,
    openLink,
    isUserWriting,
    last: { openedAtMs: -Infinity },
  };
  return {
    client,
    openLink,
    isUserWriting,
    execute: (id: string, value?: string) => executeInAppAction({ id, value }, 'bot', context),
  };
}

test.each([
  ['settings:auto-review', 'off', 'unknown-action'],
  ['settings:theme', 'pink', 'bad-value'],
  ['settings:theme', undefined, 'bad-value'],
  ['settings:local-execution', 'always', 'opened-for-user'],
  ['voice-call', 'now', 'bad-value'],
  ['sidebar', 'routines', 'failed'],
  ['thread', '', 'bad-value'],
  ['thread', 'task-1', 'navigated'],
])('%s with %s is %s', async (id, value, outcome) => {
  const { execute, openLink } = await openExecutor();
  expect(await execute(id, value)).toBe(outcome);
  expect(openLink).toHaveBeenCalledTimes(['opened-for-user', 'navigated'].includes(outcome) ? 1 : 0);
});

test.each([
  ['settings:local-execution', undefined],
  ['thread', 'task-1'],
])('%s is only offered, not opened, while the user is writing', async (id, value) => {
  const { client, execute, openLink, isUserWriting } = await openExecutor();
  isUserWriting.mockReturnValue(true);
  await execute(id, value);
  expect(openLink).not.toHaveBeenCalled();
  const { affordance } = client.botActions.snapshots.get();
  if (affordance?.kind === 'offer') affordance.open();
  expect(openLink).toHaveBeenCalledOnce();
});

test('what a Bot opens right after something else is only offered, and counts as asked for once seen', async () => {
  const { client, execute, openLink } = await openExecutor();
  await execute('settings:egress-routing');
  await execute('settings:reset-computer');
  expect(openLink).toHaveBeenCalledOnce();
  const { affordance } = client.botActions.snapshots.get();
  const open = () => affordance?.kind === 'offer' && affordance.open();
  open();
  const nowMs = realClock.monotonicNow();
  vi.spyOn(realClock, 'monotonicNow').mockReturnValue(nowMs + 600);
  open();
  expect(openLink.mock.calls.map(([, opening]) => opening.isUnasked)).toEqual([true, true, false]);
});

test('a changed setting can be undone, and a failed change says so', async () => {
  const { client, execute } = await openExecutor();
  const before = client.theme.snapshots.get().preference;
  const wanted = before === 'light' ? 'dark' : 'light';
  const choose = vi.spyOn(client.theme, 'choose').mockResolvedValue();
  const shown = () => client.botActions.snapshots.get().affordance;
  expect(await execute('settings:theme', wanted)).toBe('applied');
  const offer = shown();
  if (offer?.kind === 'undo') await offer.undo();
  expect(choose.mock.calls.flat()).toEqual([wanted, before]);

  choose.mockRejectedValue(new Error('away'));
  expect(await execute('settings:theme', wanted)).toBe('failed');
  expect(shown()).toMatchObject({ kind: 'notice', tone: 'error' });
});
