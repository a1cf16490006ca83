import { expect, test } from 'vitest';
import type { DocumentSaveOutcome } from '../../client/library/documentSaves.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type DocumentTextDeps, openDocumentText } from './documentText.ts';

test('what couldn’t be saved is saved by itself, with time or as soon as the line is back', async () => {
  const clock = createManualClock();
  const reconnects = createListeners();
  const [written, isUp]: [string[], { now: boolean }] = [[], { now: false }];
  let typed = 'Plan';
  let type = () => {};
  const locator = { storeId: 'store', documentId: 'plan' };
  const client = {
    clock,
    documentSaves: { find: () => undefined, isSettled: () => true },
    documentCopies: { note() {}, subscribeReconnects: reconnects.add },
    pageTitles: { subscribeWrites: () => () => {} },
  };
  const text = openDocumentText({
    client: client as unknown as DocumentTextDeps['client'],
    snapshot: { locator, title: 'Plan', source: typed, revision: '1', share: null },
    groupChatId: undefined,
    openEditor({ onEdit }) {
      type = onEdit;
      return { read: () => typed, pictures: () => [], destroy() {} } as unknown as ReturnType<
        DocumentTextDeps['openEditor']
      >;
    },
    async write(source): Promise<DocumentSaveOutcome> {
      written.push(source);
      if (!isUp.now) return { kind: 'failed', error: new Error('no line') };
      return { kind: 'saved', title: 'Plan', version: { source, revision: '2' }, hasDoubled: false };
    },
    noteShown() {},
    onForeignChange() {},
  });
  const edit = async (next: string) => {
    typed = next;
    type();
    await clock.advance(1000);
  };

  await edit('Plan A');
  await clock.advance(10_000);
  expect(new Set(written)).toEqual(new Set(['Plan A']));
  expect(written.length).toBeGreaterThan(1);

  written.length = 0;
  isUp.now = true;
  reconnects.tell();
  await clock.advance(100_000);
  expect(written).toEqual(['Plan A']);
  text.close();
  expect(clock.pendingMs()).toEqual([]);
});
