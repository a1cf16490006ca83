import { expect, test } from 'vitest';
import { createPageStage } from './pageStage.ts';

const target = { kind: 'canvas', storeId: 'store', id: 'garden' } as const;
const page = { agentId: 'ada', groupChatId: undefined, target, title: '', returnFocusTo: null };

test('a page closes with the chat that it was opened from, and with no other', () => {
  const stage = createPageStage();
  expect(stage.open(page)).toBe(false);
  const closeThread = stage.host({ agentId: 'ada', isBesideThread: false });
  const closeMain = stage.host({ agentId: 'ada', isBesideThread: true });
  expect(stage.open({ ...page, isBesideThread: true })).toBe(true);
  closeThread();
  expect(stage.snapshots.get()).not.toBeNull();
  closeMain();
  expect(stage.snapshots.get()).toBeNull();
});

test('only the opened file’s viewer tells what the stage shows, and it is forgotten with the page', () => {
  const stage = createPageStage();
  stage.host({ agentId: 'ada', isBesideThread: false });
  const file = { agentId: 'ada', path: '/box/film.mp4' };
  stage.open({ ...page, target: { kind: 'file', file } });
  stage.publishShownMedia({ path: '/box/other.png' });
  expect(stage.shownMedia.get()).toBeNull();
  stage.publishShownMedia({ path: file.path });
  expect(stage.shownMedia.get()).toEqual({ path: file.path });
  stage.close();
  expect(stage.shownMedia.get()).toBeNull();
});
