import { expect, onTestFinished, test } from 'vitest';
import { hasKeyboardFocus, watchKeyboardFocus } from './keyboardFocus.ts';
import { trackKeyboardNavigation } from './keyboardNavigation.ts';

const fire = (type: string, init: KeyboardEventInit = {}, target: EventTarget = document.body) =>
  target.dispatchEvent(new KeyboardEvent(type, { bubbles: true, ...init }));
const isOn = () => document.documentElement.hasAttribute('data-tamb-keyboard-nav');

test('focus rings belong to those who move by keyboard', () => {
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

test('the record holds what Tab focused, not what was clicked', () => {
  onTestFinished(watchKeyboardFocus(document));
  const button = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => button.remove());
  const focusBy = (type: string, key?: string) => {
    button.blur();
    fire(type, key ? { key } : {});
    button.focus();
    return hasKeyboardFocus(button);
  };
  expect([focusBy('pointerdown'), focusBy('keydown', 'Tab'), focusBy('pointerdown')]).toEqual([
    false,
    true,
    false,
  ]);
});
