import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { takeEnterOnce } from './enterOnce.ts';

test.each([
  ['again does nothing in the field to which the first has led', 'button', '', 0],
  ['again goes on in the same field', 'textarea', '', 2],
  ['again begins a line below the title', 'input', '', 1],
  ['sends what was typed since', 'button', 'input', 1],
  ['after a press is meant for what was pressed', 'button', 'pointerdown', 1],
])('Enter %s', async (_, first, between, expected) => {
  onTestFinished(takeEnterOnce());
  const onSend = vi.fn();
  const { container } = await mount(
    <div>
      <button type="button" />
      <input />
      <textarea onKeyDown={onSend} />
    </div>,
  );
  const press = (selector: string) =>
    container
      .querySelector(selector)
      ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  press(first);
  if (between) container.querySelector('textarea')?.dispatchEvent(new Event(between, { bubbles: true }));
  press('textarea');
  expect(onSend).toHaveBeenCalledTimes(expected);
});
