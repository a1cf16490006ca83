import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { type KeyboardLockdown, useKeyboardLockdown } from './keyboardLockdown.ts';

const Surface = (lockdown: KeyboardLockdown) => (
  <div ref={useKeyboardLockdown(lockdown)}>
    <input id="behind" />
    <input id="region" />
  </div>
);

test.each([
  [false, 'behind', { key: 'x' }, { isHeard: true, isCancelled: false, escapes: 0 }],
  [true, 'behind', { key: 'Escape' }, { isHeard: false, isCancelled: true, escapes: 0 }],
  [true, 'region', { key: 'Tab' }, { isHeard: false, isCancelled: false, escapes: 0 }],
  [true, 'region', { key: 'k', ctrlKey: true }, { isHeard: false, isCancelled: true, escapes: 0 }],
  [true, 'region', { key: 'Escape' }, { isHeard: false, isCancelled: true, escapes: 1 }],
  [true, 'region', { key: 'Escape', shiftKey: true }, { isHeard: false, isCancelled: false, escapes: 0 }],
])('what a key does while locked: %s, in #%s, %o', async (isActive, id, key, expected) => {
  const [onEscape, shortcut] = [vi.fn(), vi.fn()];
  await mount(<Surface isActive={isActive} regionSelector="#region" onEscape={onEscape} />);
  addEventListener('keydown', shortcut, true);
  onTestFinished(() => removeEventListener('keydown', shortcut, true));
  const event = new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true });
  document.getElementById(id)?.dispatchEvent(event);
  expect({
    isHeard: shortcut.mock.calls.length > 0,
    isCancelled: event.defaultPrevented,
    escapes: onEscape.mock.calls.length,
  }).toEqual(expected);
});
