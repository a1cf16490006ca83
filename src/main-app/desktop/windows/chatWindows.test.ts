import { expect, test } from 'vitest';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createChatWindows, type ChatWindowsParts } from './chatWindows.ts';

function openWindow() {
  const state = { isFocused: false };
  let tell = () => {};
  const on = (event: string, fn: () => void) => event === 'focused' && (tell = fn);
  return {
    window: { state, isGone: false, on } as unknown as AppWindow,
    focus() {
      state.isFocused = true;
      tell();
    },
    blur: () => void (state.isFocused = false),
  };
}

test('a chat opened from a notice comes forward as soon as the desktop allows it, and is then left alone', async () => {
  const clock = createManualClock();
  const [wanted, other] = [openWindow(), openWindow()];
  let asked = 0;
  const chats = createChatWindows({
    core: { clock, emitToPage() {}, mainWindows: { current: () => wanted.window } },
    popouts: {
      windows: () => [other.window],
      noteFocused() {},
      focusWindowFor: () => (asked++, wanted.window),
    },
    viewedAgents: { noteAttentionMoved() {} },
    idle: { onChange() {}, observeInput() {} },
  } as unknown as ChatWindowsParts);
  for (const { window } of [wanted, other]) chats.watch(window);
  const asksWithin = async (ms: number) => {
    asked = 0;
    await clock.advance(ms);
    return asked;
  };

  other.focus();
  chats.openFromNotice('a', null);
  expect(await asksWithin(1000)).toBeGreaterThan(1);
  wanted.focus();
  // Whoever goes on to another program stays there.
  wanted.blur();
  expect(await asksWithin(60_000)).toBe(0);

  chats.openFromNotice('a', null);
  expect(await asksWithin(1000)).toBeGreaterThan(1);
  // So does whoever goes on to another chat.
  other.focus();
  expect(await asksWithin(60_000)).toBe(0);
});
