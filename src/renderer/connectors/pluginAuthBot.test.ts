import { expect, test, vi } from 'vitest';
import { createPluginAuthBot, createPluginAuthBotLauncher } from './pluginAuthBot.ts';

test('two quick launches make one Bot, and a failed one may be tried again', async () => {
  const launchNewAgent = vi.fn<() => Promise<string | null>>().mockRejectedValueOnce(new Error('offline'));
  const account = new AbortController().signal;
  const request = { account, agents: [], isRosterComplete: true, selectAgent: vi.fn(), launchNewAgent };
  const launcher = createPluginAuthBotLauncher();
  const [one, other] = await Promise.allSettled([launcher.launch(request), launcher.launch(request)]);
  expect([one.status, other.status]).toEqual(['rejected', 'rejected']);
  expect(launchNewAgent).toHaveBeenCalledOnce();
  launchNewAgent.mockResolvedValueOnce('bot');
  expect(await launcher.launch(request)).toBe('bot');
});

test('a launch still running for a previous account doesn’t hold up the next one', async () => {
  const launcher = createPluginAuthBotLauncher();
  const launch = (launchNewAgent: () => Promise<string | null>) =>
    launcher.launch({
      account: new AbortController().signal,
      agents: [],
      isRosterComplete: true,
      selectAgent: vi.fn(),
      launchNewAgent,
    });
  void launch(() => new Promise(() => {}));
  expect(await launch(async () => 'bot')).toBe('bot');
});

test('if the account changes while a Bot is being created, it gets no prompt', async () => {
  const [selectAgent, sendPrompt] = [vi.fn(), vi.fn()];
  const creation = {
    clientNonce: 'n',
    setAgentId: vi.fn(),
    isCurrentAccount: () => false,
    isAbandoned: () => false,
    noteSendingFirstMessage: vi.fn(),
    fail: vi.fn(),
    finish: vi.fn(),
  };
  const made = await createPluginAuthBot({
    name: 'Helper',
    description: '',
    purpose: 'setup',
    firstRequest: 'Help',
    beginCreation: () => creation,
    createAgent: async () => ({ agent: { id: 'bot' } }),
    selectAgent,
    sendPrompt,
  });
  expect([made, selectAgent.mock.calls, sendPrompt.mock.calls]).toEqual([null, [], []]);
});
