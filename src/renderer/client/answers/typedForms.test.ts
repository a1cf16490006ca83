import { expect, test } from 'vitest';
import { createTypedForms } from './typedForms.ts';

test('a form opens as it was left, until it is saved or holds only what it began with', () => {
  const forms = createTypedForms();
  const openCard = () => forms.open('vault-card:1', { name: 'Ada' });
  openCard().set({ name: 'Ada L' });
  expect(openCard().values.get()).toEqual({ name: 'Ada L' });
  expect(openCard().isTyped()).toBe(true);
  expect(forms.open('vault-card:2', { name: '' }).values.get()).toEqual({ name: '' });

  openCard().set({ name: 'Ada' });
  expect(forms.hasAny()).toBe(false);

  const saved = openCard();
  saved.set({ name: 'Ada Lovelace' });
  saved.forget();
  expect(saved.values.get()).toEqual({ name: 'Ada Lovelace' });
  expect(openCard().values.get()).toEqual({ name: 'Ada' });
});

test('a form of the last account’s neither brings its words to the next nor takes that one’s away', () => {
  const forms = createTypedForms();
  const late = forms.open('login', '');
  late.set('secret');
  forms.reset();
  expect(forms.open('login', '').values.get()).toBe('');
  late.set('more secret');
  expect(forms.open('login', '').values.get()).toBe('');
  forms.open('login', '').set('next');
  late.forget();
  expect(forms.open('login', '').values.get()).toBe('next');
});
