import { expect, test } from 'vitest';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createChatWindows, type ChatWindowsParts } from './chatWindows.ts';

test('a chat opened from a notice comes forward as soon as the desktop allows it, and is then left alone', async () => {
  const clock = createManualClock();
  const state = { isFocused: false };
  let onFocused = () => {};
  const window = {
    state,
    isGone: false,
    on: (event: string, fn: () => void) => event === 'focused' && (onFocused = fn),
  } as unknown as AppWindow;
  let asked = 0;
  const chats = createChatWindows({
    core: { clock, emitToPage() {}, mainWindows: { current: () => window } },
    popouts: { windows: () => [], noteFocused() {}, focusWindowFor: () => (asked++, window) },
    viewedAgents: { noteAttentionMoved() {} },
    idle: { onChange() {}, observeInput() {} },
  } as unknown as ChatWindowsParts);
  chats.watch(window);

  chats.openFromNotice('a', null);
  await clock.advance(1000);
  expect(asked).toBeGreaterThan(1);
  state.isFocused = true;
  onFocused();
  // Whoever goes on to another program stays there.
  state.isFocused = false;
  asked = 0;
  await clock.advance(60_000);
  expect(asked).toBe(0);
});
