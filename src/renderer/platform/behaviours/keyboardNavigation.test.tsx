import { expect, onTestFinished, test } from 'vitest';
import { trackKeyboardNavigation } from './keyboardNavigation.ts';

const fire = (type: string, init: KeyboardEventInit = {}, target: EventTarget = document.body) =>
  target.dispatchEvent(new KeyboardEvent(type, { bubbles: true, ...init }));
const isOn = () => document.documentElement.hasAttribute('data-tamb-keyboard-nav');

test('focus rings show only while the user navigates with the keyboard', () => {
  onTestFinished(trackKeyboardNavigation(document));
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  const after = (type: string, key = '', target?: EventTarget) => {
    fire(type, { key }, target);
    return isOn();
  };
  expect(after('keydown', 'Tab')).toBe(true);
  expect(after('keydown', 'Shift')).toBe(true);
  expect(after('keydown', 'Enter')).toBe(true);
  expect(after('keydown', 'x')).toBe(false);
  expect(after('keyup', 'Tab')).toBe(false);
  expect(after('keyup', 'Tab')).toBe(true);
  expect(after('keydown', ' ', field)).toBe(false);
  expect(after('keydown', 'ArrowDown')).toBe(true);
  expect(after('pointerdown')).toBe(false);
});
