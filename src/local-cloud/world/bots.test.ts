import { expect, test } from 'vitest';
import { openBots, PRESENCE_TTL_MS } from './bots.ts';

test('new messages count as read only while an app keeps reporting that the chat is on the screen', () => {
  let nowMs = 1;
  const ignore = () => {};
  const bots = openBots(
    { bots: [], activeId: '' },
    { now: () => nowMs, changed: ignore, rosterChanged: ignore },
  );
  const looks = { description: '', avatarShape: '', avatarColor: '' };
  const bot = bots.create({ id: 'b', name: 'B', runsOn: 'box', ...looks });
  const unreadAfter = (waitMs: number) => {
    nowMs += waitMs;
    bots.noteMessage('b', { entryId: 'e', text: 'Hello' });
    return bot.unreadCount;
  };
  bots.noteViewed('b', true, 'laptop');
  expect(unreadAfter(PRESENCE_TTL_MS - 1)).toBe(0);
  bots.noteViewed('b', true, 'laptop');
  expect(unreadAfter(PRESENCE_TTL_MS - 1)).toBe(0);
  expect(unreadAfter(1)).toBe(1);
  bots.noteViewed('b', true, 'laptop');
  expect(bot.unreadCount).toBe(0);
});
