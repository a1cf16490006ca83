// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { createPillFocusHandoff } from './pillFocus.ts';

test.each([
  ['goes on to the button that takes the pill’s place', { hadFocus: true, isCovered: false }, true],
  ['stays away when the pill didn’t have it', { hadFocus: false, isCovered: false }, false],
  ['stays away from a covered view, also later', { hadFocus: true, isCovered: true }, false],
])('the focus %s', (_, { hadFocus, isCovered }, isHandedOn) => {
  document.body.innerHTML =
    '<div role="log"></div><div id="pill"><button></button></div><button id="down"></button>';
  const [log, pill, jump, down] = document.body.querySelectorAll<HTMLElement>('*');
  const handoff = createPillFocusHandoff();
  handoff.bindScrollToBottom(down!);
  if (hadFocus) jump!.focus();
  handoff.bindUnreadPill(pill!)();
  pill!.remove();
  const facts = { log: log!, isAtBottom: false, isUnreadJumpSettling: false };
  handoff.handOff({ ...facts, isCovered });
  handoff.handOff({ ...facts, isCovered: false });
  expect(document.activeElement === down).toBe(isHandedOn);
});
