import { expect, test } from 'vitest';
import { createPageStage } from './pageStage.ts';

const target = { kind: 'canvas', storeId: 'store', id: 'garden' } as const;
const page = { agentId: 'ada', groupChatId: undefined, target, title: '', returnFocusTo: null };

test('a page goes with the chat that it was opened from, and with no other', () => {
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
