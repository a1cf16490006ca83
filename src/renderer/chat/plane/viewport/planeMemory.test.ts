import { expect, test } from 'vitest';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { createRowModel } from '../../rows/rowModel.ts';
import { NOON, reply } from '../../rows/testing/sampleEntries.ts';
import { createRowModels } from '../models/rowModels.ts';
import { hasLoadedPastPlace, rememberPlaceTime, restoreSlotOf } from './planeMemory.ts';

test('the search for a saved place stops once entries older than it are loaded', () => {
  const entries = [0, 1, 2, 3].map((minute) => reply(`${minute}`, { timestampMs: NOON + minute }));
  const fold = createRowModel().fold(entries, { translate: texts.get(), today: new Date(NOON) });
  const options = { remembered: new Map(), viewer: undefined, unreadLine: null, hasOlder: false };
  const models = createRowModels().project(fold, { ...options, estimate: () => 100 });
  const place = { stableIdentity: '2', collapseStableKey: '2', rowKey: '2', bubbleIds: ['2'], rowIndex: 3 };
  const anchor = { ...place, mode: 'read', edge: 'top', edgeOffset: 0, viewportOffsetPx: 0 } as const;
  restoreSlotOf('chat').set({ kind: 'anchor', anchor });
  rememberPlaceTime('chat', models);
  expect([3, 2, 1].map((from) => hasLoadedPastPlace('chat', entries.slice(from)))).toEqual([
    false,
    false,
    true,
  ]);
});
