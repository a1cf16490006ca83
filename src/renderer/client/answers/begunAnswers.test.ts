import { expect, test } from 'vitest';
import { hasBegunAnswer } from './begunAnswers.ts';
import { createFormDraft } from './formDraft.ts';
import { createLocalAnswersStore } from './localAnswers.ts';

test('a form counts as begun from the first word of the user’s until it is settled', () => {
  const answers = createLocalAnswersStore();
  const key = { agentId: 'otis', entryId: 'form' };
  const form = createFormDraft(['street', 'town']);
  answers.record('user-form-draft', key, form);
  form.guessed.add('town');
  form.store.write({ town: 'Bristol' });
  expect(hasBegunAnswer(answers)).toBe(false);
  form.store.write({ street: '14 Castle Lane' });
  expect(hasBegunAnswer(answers)).toBe(true);
  answers.clearForAgent('otis');
  expect(hasBegunAnswer(answers)).toBe(false);
});
