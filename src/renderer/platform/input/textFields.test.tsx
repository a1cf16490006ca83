import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { hasBegunTyping } from './textFields.ts';

test.each([
  ['an empty field', <textarea key="0" />, false],
  ['a field with a word', <textarea key="1" defaultValue="Dear" />, true],
  ['a ticked box', <input key="2" type="checkbox" defaultChecked />, false],
  ['a Bot’s screen', <iframe key="3" title="Screen" srcDoc="A screen" />, true],
])('in %s, the user is writing: %o', async (_, field, expected) => {
  const { container } = await mount(field);
  container.querySelector<HTMLElement>('textarea, input, iframe')?.focus();
  expect(hasBegunTyping()).toBe(expected);
});
