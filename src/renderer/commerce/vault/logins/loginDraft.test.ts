import { expect, test } from 'vitest';
import { loginDraftOf, readLoginDraft } from './loginDraft.ts';

test.each([
  ['shop.example', 'bank.example'],
  ['Work', 'Work'],
])('correcting the website of a login named “%s” names it “%s”', (title, name) => {
  const saved = { id: 'a', title, username: '', notes: '', sites: ['https://shop.example'] };
  const login = { ...saved, createdAtMs: 0, updatedAtMs: 0 };
  const draft = { ...loginDraftOf(login), sites: ['bank.example'] };
  expect(readLoginDraft(draft, login)).toMatchObject({ values: { title: name } });
});
