import { expect, test, vi } from 'vitest';
import { createUnsentAnswers } from './unsentAnswers.ts';
import { createFormDraft } from './formDraft.ts';
import { createLocalAnswersStore } from './localAnswers.ts';

test('a form counts as begun once the user has typed in it, until it is settled or abandoned', () => {
  const answers = createLocalAnswersStore();
  const now = vi.fn(() => 0);
  const begun = createUnsentAnswers(answers, { now });
  const key = { agentId: 'otis', entryId: 'form' };
  const form = createFormDraft(['street', 'town']);
  answers.record('user-form-draft', key, form);
  form.guessed.add('town');
  form.store.write({ town: 'Bristol' });
  expect(begun.hasAny()).toBe(false);
  form.store.write({ street: '14 Castle Lane' });
  expect(begun.hasAny()).toBe(true);
  now.mockReturnValue(4 * 24 * 60 * 60_000);
  expect(begun.hasAny()).toBe(false);
  form.store.write({ street: '15 Castle Lane' });
  expect(begun.hasAny()).toBe(true);
  answers.clearForAgent('otis');
  expect(begun.hasAny()).toBe(false);
});
