import { expect, onTestFinished, test } from 'vitest';
import { followKeyboardFocus, hasHadKeyboardFocus } from './keyboardFocus.ts';

const key = (type: string, name: string) => new KeyboardEvent(type, { key: name, bubbles: true });
const press = () => new PointerEvent('pointerdown', { bubbles: true });

function focusAfter(...events: Event[]): boolean {
  const button = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => button.remove());
  for (const event of events) document.body.dispatchEvent(event);
  button.focus();
  return hasHadKeyboardFocus(button);
}

test('focus moved by Tab is detected until the last follower stops', () => {
  const [first, second] = [followKeyboardFocus(document), followKeyboardFocus(document)];
  expect(focusAfter(press())).toBe(false);
  expect(focusAfter(key('keydown', 'Tab'))).toBe(true);
  expect(focusAfter(key('keydown', 'Tab'), press())).toBe(false);
  expect(focusAfter(key('keydown', 'Tab'), key('keyup', 'Tab'))).toBe(false);
  first();
  first();
  expect(focusAfter(key('keydown', 'Tab'))).toBe(true);
  second();
  expect(focusAfter(key('keydown', 'Tab'))).toBe(false);
});
