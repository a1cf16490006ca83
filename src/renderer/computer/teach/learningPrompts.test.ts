import { expect, test } from 'vitest';
import type { Client } from '../../client/client.ts';
import { sendLearningPrompts } from './learningPrompts.ts';

test("what a recording taught isn't sent as the account that comes after", async () => {
  const account = new AbortController();
  const sent: string[] = [];
  const client = {
    accountScope: () => account.signal,
    source: {
      takeTeachLearningPrompts: async () => ['1', '2'].map((promptId) => ({ promptId, prompt: promptId })),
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

  await sendLearningPrompts(client, 'bot');
  expect(sent).toEqual(['1']);
});
