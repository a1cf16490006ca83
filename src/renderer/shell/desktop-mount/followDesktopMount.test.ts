import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { followDesktopMount } from './followDesktopMount.ts';
import { mountedBot } from './mountedBot.ts';

test('an account’s Bots are shared again when it returns, even if the account in between had none', async () => {
  const before = mountedBot.get();
  onTestFinished(() => mountedBot.set(before));
  const host = createTestHost();
  host.coordinatorOf('bob').answers.listAgents = () => [];
  const shared: unknown[] = [];
  host.handlers.followDesktopMount = () => ({ ...before, isSupported: true, isAvailable: true });
  host.handlers.shareMountableBots = ({ accountSlot }) => void shared.push(accountSlot);
  const { client } = await openTestClient(host, createManualClock());
  followDesktopMount(client);
  await vi.waitFor(() => expect(shared).toEqual(['ada']));

  host.signIn('bob');
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  host.signIn('ada');
  await vi.waitFor(() => expect(shared).toEqual(['ada', 'ada']));
});

test('a desktop prompt for a teammate’s Bot goes to the user’s own conversation, even right after start', async () => {
  const before = mountedBot.get();
  onTestFinished(() => mountedBot.set(before));
  const host = createTestHost();
  const sent = vi.fn();
  host.coordinatorOf('ada').answers.sendPrompt = sent;
  const ledger = { agentId: 'ledger', name: 'Ledger', harness: 'temporal', createdAtMs: 1, updatedAtMs: 1 };
  host.handlers.listOrvoBotTeamAgents = () => [
    { ...ledger, viewerIsOwner: false, viewerSessionId: 'member:1' },
  ];
  host.handlers.settleSubmittedPrompt = () => null;
  host.handlers.getExperimentsSnapshot = () => ({ featureGates: { orvo_bot_multiplayer: true } });
  host.handlers.followDesktopMount = () => {
    const prompt = { accountSlot: 'ada', agentId: 'ledger', prompt: 'Who has paid?', attachments: [] };
    host.emit('prompt-submitted', { ...prompt, id: crypto.randomUUID(), writtenAtMs: 1 });
    return { ...before, isSupported: true, isAvailable: true };
  };
  const last = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => last.client.roster.agentNow('ledger'));
  host.handlers.listOrvoBotTeamAgents = () => new Promise(() => {});
  const { client } = await openTestClient(host, createManualClock());
  followDesktopMount(client);
  await vi.waitFor(() => expect(sent.mock.lastCall?.[0]).toMatchObject({ sessionId: 'member:1' }));
});
