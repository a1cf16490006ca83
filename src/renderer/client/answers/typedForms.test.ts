import { expect, test, vi } from 'vitest';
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

test('a form left open by the last account neither fills nor clears the next account’s form', () => {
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

test('a form abandoned for days no longer holds up an update, and still opens as it was left', () => {
  const [day, now] = [24 * 60 * 60_000, vi.fn(() => 0)];
  const forms = createTypedForms({ now });
  forms.open('rule', '').set('Ask before');
  now.mockReturnValue(2 * day);
  expect(forms.hasAny()).toBe(true);
  now.mockReturnValue(4 * day);
  expect(forms.hasAny()).toBe(false);
  forms.open('rule', '').set(`${forms.open('rule', '').values.get()} you delete`);
  expect([forms.hasAny(), forms.open('rule', '').values.get()]).toEqual([true, 'Ask before you delete']);
});
