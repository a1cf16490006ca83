import { expect, test } from 'vitest';
import { loginDraftOf, readLoginDraft } from './loginDraft.ts';

test.each([
  ['shop.example', 'bank.example'],
  ['Work', 'Work'],
])('a login called “%s” whose website is corrected is called “%s”', (title, name) => {
  const saved = { id: 'a', title, username: '', notes: '', sites: ['https://shop.example'] };
  const login = { ...saved, createdAtMs: 0, updatedAtMs: 0 };
  const draft = { ...loginDraftOf(login), sites: ['bank.example'] };
  expect(readLoginDraft(draft, login)).toMatchObject({ values: { title: name } });
});
