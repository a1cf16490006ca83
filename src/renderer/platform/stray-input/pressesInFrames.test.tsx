import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { notePressInFrame } from './pressesInFrames.ts';

const pressFrom = async (text: string, className: string) => {
  const { container } = await mount(
    <>
      <div className={className}>
        <input defaultValue={text} />
      </div>
      <iframe title="Page" srcDoc="A page" />
    </>,
  );
  const [field, frame] = [container.querySelector('input')!, container.querySelector('iframe')!];
  field.focus();
  // Some people press again because nothing seems to happen.
  for (let presses = 0; presses < 2; presses += 1) notePressInFrame(frame);
  return field;
};

test.each([
  ['half a prompt', 'Order', 'tamb-prompt-field', 'INPUT'],
  ['an empty prompt', '', 'tamb-prompt-field', 'IFRAME'],
  ['a title, which is saved once it is left', 'Our garden', 'title', 'IFRAME'],
])('after a press in a frame from %s, the focus is on: $3', async (_, text, className, expected) => {
  await pressFrom(text, className);
  expect(document.activeElement?.tagName).toBe(expected);
});

test('after presses in a frame, the first Enter doesn’t send a half-written prompt, but the next does', async () => {
  const field = await pressFrom('Order', 'tamb-prompt-field');
  const enter = () =>
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect([enter(), enter()]).toEqual([false, true]);
});
