import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { confirmDialog, questions } from '../../platform/app-kit/dialog/ask.ts';
import { endQuestionsWithAccount } from './endQuestions.ts';

test('open questions are declined when the account changes', async () => {
  const host = createTestHost();
  endQuestionsWithAccount((await openTestClient(host, realClock)).client);
  const answers = ['Unlink?', 'Allow all?'].map((title) => confirmDialog({ title, confirmLabel: 'Yes' }));
  host.signIn('bob');
  await vi.waitFor(() => expect(questions.get()).toEqual([]));
  expect(await Promise.all(answers)).toEqual([false, false]);
});
