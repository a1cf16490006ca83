import { expect, test } from 'vitest';
import { followTypedFields } from './typedFields.ts';

test.each([
  ['a word in a dialog', '<div role="dialog"><input></div>', 'Rhys', true],
  ['a field that was emptied again', '<div role="dialog"><textarea></textarea></div>', ' ', false],
  ['a search', '<div role="dialog"><input role="combobox"></div>', 'basil', false],
  ['a field that saves when left', '<input>', 'Ada', false],
])('%s counts as unsaved: $3', (_, html, value, isUnsaved) => {
  const fields = followTypedFields();
  document.body.innerHTML = html;
  const field = document.querySelector<HTMLInputElement>('input, textarea')!;
  expect(fields.hasUnsaved()).toBe(false);
  field.value = value;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  expect(fields.hasUnsaved()).toBe(isUnsaved);
  field.remove();
  expect(fields.hasUnsaved()).toBe(false);
  fields.stop();
});
