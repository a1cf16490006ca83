import { expect, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { answerKeyOf } from './answerKinds.ts';
import { createLocalAnswersStore } from './localAnswers.ts';

const question = (id: string, respondedValue?: string): TranscriptEntry => ({
  id,
  kind: 'send-message',
  message: { type: 'widget' },
  respondedValue,
});

test('a settled entry ends the answers under its bare id, and no others', () => {
  const answers = createLocalAnswersStore();
  const keyOf = (entryId: string) => ({ agentId: 'bot', entryId });
  const scoped = answerKeyOf('session', 'settled');
  for (const entryId of ['settled', 'open', scoped]) answers.record('auto-review', keyOf(entryId), 'allow');
  answers.record('allow-rule-replaced', keyOf('settled'), 'Listing files');
  const heard = vi.fn();
  answers.subscribe(heard);

  const entries = [question('settled', 'yes'), question('open')];
  answers.pruneForAgent('bot', entries);
  answers.pruneForAgent('bot', entries);
  answers.clear('draft-body', keyOf('open'));
  answers.clearForAgent('another');
  expect(heard).toHaveBeenCalledOnce();
  expect(answers.listOf('auto-review').map(({ key }) => key.entryId)).toEqual(['open', scoped]);
  expect(answers.get('allow-rule-replaced', keyOf('settled'))).toBe('Listing files');
});

test('a login that is asked for again can be decided again', () => {
  const answers = createLocalAnswersStore();
  const key = { agentId: 'bot', entryId: 'login' };
  const request: TranscriptEntry = {
    id: 'login',
    kind: 'send-message',
    message: { type: 'credential-request' },
  };
  answers.record('credential-decision', key, 'approved');
  answers.pruneForAgent('bot', [request]);
  expect(answers.get('credential-decision', key)).toBe('approved');
  answers.pruneForAgent('bot', [{ ...request, credentialResolution: 'retryable' }]);
  expect(answers.get('credential-decision', key)).toBeUndefined();
});
