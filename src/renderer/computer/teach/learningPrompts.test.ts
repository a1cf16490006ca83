import { expect, onTestFinished, test, vi } from 'vitest';
import type { Client } from '../../client/client.ts';
import { sendLearningPrompts } from './learningPrompts.ts';

test('a recording’s prompts are sent after a failed first read, but not once the account changes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const account = new AbortController();
  const sent: string[] = [];
  const client = {
    accountScope: () => account.signal,
    source: {
      takeTeachLearningPrompts: vi
        .fn(async () => ['1', '2'].map((promptId) => ({ promptId, prompt: promptId })))
        .mockRejectedValueOnce(new Error('The line is down.')),
      confirmTeachLearningPrompt: async () => null,
    },
    egressTunnel: { claim: async () => undefined },
    dictation: { commitAtOnce() {} },
    sendJournal: {
      async sendPrompt({ prompt }: { prompt: string }) {
        sent.push(prompt);
        account.abort();
      },
    },
  } as unknown as Client;

  const sending = sendLearningPrompts(client, 'bot');
  await vi.advanceTimersByTimeAsync(1000);
  await sending;
  expect(sent).toEqual(['1']);
});
