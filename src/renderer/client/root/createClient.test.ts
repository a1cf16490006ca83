import { afterEach, expect, test, vi } from 'vitest';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { assembleDesktopClient } from '../transport/desktopClient.ts';
import { createTestHost, type TestHost } from '../testing/testHost.ts';
import { createClient } from './createClient.ts';

const pages = new Set<() => void>();
afterEach(() => {
  for (const close of pages) close();
  pages.clear();
});

/** A page of its own; what it has begun ends with it, as when a window reloads. */
function openPage(host: TestHost) {
  const { client, dispose } = createClient({
    desktop: assembleDesktopClient(host.bridge),
    ports: host.bridge.ports,
  });
  pages.add(dispose);
  const chat = (agentId: string) => client.transcript.snapshotsFor(agentId).get();
  const contents = (agentId: string) =>
    chat(agentId).entries.map((entry) => (entry.kind === 'message' ? entry.content : entry.kind));
  const close = () => {
    dispose();
    pages.delete(dispose);
  };
  return { client, chat, contents, close };
}

const keptPrompts = ({ stored }: TestHost) =>
  [...stored.keys()].filter((key) => key.includes('/send-journal/'));

test('the Bot last chosen opens, and what is said there appears, each entry once', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const { client, contents } = openPage(host);
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === ada.agentId);
  expect(await client.selection.waitForReady(ada.agentId)).toBe('ready');

  ada.say({ id: 'a', kind: 'message', content: 'Hello' });
  await client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'Good morning' });
  await vi.waitUntil(() => client.transcript.snapshotsFor(ada.agentId).get().sendStates.size === 0);
  expect(contents(ada.agentId)).toEqual(['Hello', 'Good morning']);
  await vi.waitUntil(() => keptPrompts(host).length === 0);
});

test('settings that changed elsewhere while the feed was down show once it is back', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const now = { mainBot: 'old', isReviewOn: true };
  // Unless told of a change, the backend may still name the Bot before.
  ada.answers.getMainAgent = ({ afterChange }) => ({ agentId: afterChange ? now.mainBot : 'old' });
  host.handlers.getAutoReviewInstructions = () => ({
    isEnabled: now.isReviewOn,
    allowInstructions: [],
    blockInstructions: [],
  });
  const { client } = openPage(host);
  const shown = () => {
    const pointer = client.mainAgent.snapshots.get();
    return {
      mainBot: pointer.kind === 'known' && pointer.agentId,
      isReviewOn: shownValue(client.autoReviewInstructions.snapshots.get())?.isEnabled,
    };
  };
  client.mainAgent.load();
  await vi.waitUntil(() => client.boot.get().status === 'ready');
  await client.autoReviewInstructions.load();
  await expect.poll(shown).toEqual(now);
  Object.assign(now, { mainBot: 'new', isReviewOn: false });
  ada.tell('server-feed', { isLive: true, isAfterGap: true });
  await expect.poll(shown).toEqual(now);
});

test('a prompt outlives the page and the coordinator that it was given to, and arrives once', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const first = openPage(host);
  await vi.waitUntil(() => first.client.roster.snapshots.get().hasCompleteRoster);
  ada.goLive();
  await vi.waitUntil(() => first.client.connection.snapshots.get().isStreamLive);
  const letGo = ada.hold();
  void first.client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'one' });
  await vi.waitUntil(() => ada.calls.includes('sendPrompt'));
  ada.die();
  letGo();
  // With no connection, the next prompt waits behind it.
  await first.client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'two' });
  expect([...first.chat(ada.agentId).sendStates.values()].map(({ kind }) => kind)).toEqual([
    'under-way',
    'waiting',
  ]);
  first.close();

  const { client, contents } = openPage(host);
  await vi.waitUntil(() => keptPrompts(host).length === 0);
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === ada.agentId);
  await client.selection.waitForReady(ada.agentId);
  expect(ada.prompts()).toEqual(['one', 'two']);
  expect(contents(ada.agentId)).toEqual(['one', 'two']);
});

test('a refused prompt goes back to its author, and nothing of it is left', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const { client, contents } = openPage(host);
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  ada.nextReplies.push({
    code: 'gateway-command',
    message: 'Too long.',
    failureCode: 'send/message-too-long',
  });
  await expect(client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'x' })).rejects.toMatchObject({
    failure: { code: 'send/message-too-long' },
  });
  expect(contents(ada.agentId)).toEqual([]);
  expect(keptPrompts(host)).toEqual([]);
});

test('a lost answer is asked for before the prompt goes out again', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const { client } = openPage(host);
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  ada.nextReplies.push('lost');
  await client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'once' });
  await vi.waitUntil(() => keptPrompts(host).length === 0);
  expect(ada.prompts()).toEqual(['once']);
});

test('after a change of account nothing of the old one appears, and none of its calls reaches the new one', async () => {
  const host = createTestHost();
  const [ada, bo] = [host.coordinatorOf('ada'), host.coordinatorOf('bo')];
  const { client, contents } = openPage(host);
  const toHost = vi.spyOn(host.bridge.edge, 'invoke');
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === ada.agentId);
  await client.desktop.isWindowShown().catch(() => {});
  expect(toHost.mock.lastCall?.[1]).toEqual({ shownAccount: 'ada' });
  const letGo = ada.hold();
  const reading = client.source.getHostSettings().catch((error: unknown) => error);
  void client.sendJournal.sendPrompt({ agentId: ada.agentId, prompt: 'for ada' });
  await vi.waitUntil(() => ada.calls.includes('getHostSettings') && ada.calls.includes('sendPrompt'));

  // The port of the next account may come before the page knows of the change.
  host.sendPort('bo');
  host.signIn('bo');
  letGo();
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === bo.agentId);
  expect(await reading).toBeInstanceOf(Error);
  expect(client.accountSlot.get()).toBe('bo');
  expect(client.roster.snapshots.get().agents.rows.map(({ id }) => id)).toEqual([bo.agentId]);
  expect(contents(ada.agentId)).toEqual([]);
  expect(bo.calls).not.toContain('getHostSettings');
  expect(bo.prompts()).toEqual([]);
  await client.desktop.isWindowShown().catch(() => {});
  expect(toHost.mock.lastCall?.[1]).toEqual({ shownAccount: 'bo' });

  host.signIn('ada');
  await vi.waitUntil(() => keptPrompts(host).length === 0);
  expect(ada.prompts()).toEqual(['for ada']);
  await vi.waitFor(() => expect(client.boot.get()).toEqual({ status: 'ready', generation: 3 }));
});

test('an account is ready only once its feature gates are there, and newer gates aren’t undone', async () => {
  const host = createTestHost();
  const gates = (name: string) => ({ featureGates: { [name]: true }, accountSlot: 'ada' });
  host.handlers.getExperimentsSnapshot = () => gates('changed-unheard');
  const { client } = openPage(host);
  await vi.waitUntil(() => client.experiments.isGateOn('changed-unheard'));

  const answer = Promise.withResolvers<unknown>();
  host.handlers.getExperimentsSnapshot = () => answer.promise;
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  host.emit('experiments-changed', gates('newer'));
  await new Promise((done) => setTimeout(done, 50));
  expect(client.boot.get().status).toBe('restoring');
  answer.resolve(gates('older'));
  await vi.waitUntil(() => client.boot.get().status === 'ready');
  expect(client.experiments.isGateOn('newer')).toBe(true);
});
