import { expect, test, vi } from 'vitest';
import { DOCUMENT_INVALID } from '../../../contracts/host/library.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { Client } from '../../client/client.ts';
import type { DocumentSaveOutcome, UnsavedDocument } from '../../client/library/documentSaves.ts';
import { hostRefusal } from '../../client/transport/failures.ts';
import { type DocumentNews, type DocumentTextDeps, openDocumentText } from './documentText.ts';

/** A page with a document that says “Plan”. Saves fail as long as there is a failure. */
function open(kept?: Pick<UnsavedDocument, 'source' | 'base'>) {
  const clock = createManualClock();
  const reconnects = createListeners();
  const writes = createListeners();
  const getDocument = vi.fn<Client['desktop']['getDocument']>();
  const written: string[] = [];
  const news: (DocumentNews | null)[] = [];
  const copies: object[] = [];
  /** `hadRead`: what others write their texts from, if not from the newest. */
  const backend: {
    failure: Error | null;
    hadRead?: string;
    save?: (source: string) => Promise<DocumentSaveOutcome>;
  } = { failure: null };
  let typed = 'Plan';
  let [type, load] = [() => {}, () => {}];
  const locator = { storeId: 'store', documentId: 'plan' };
  const client = {
    clock,
    desktop: { getDocument },
    documentSaves: {
      find: () => kept,
      findArrived: () => undefined,
      baseWith: (_: unknown, shown: string) => backend.hadRead ?? shown,
      isSettled: () => !kept,
    },
    documentCopies: { note: copies.push.bind(copies), subscribeReconnects: reconnects.add },
    pageTitles: {
      subscribeWrites: (fn: (page: object) => void) => writes.add(() => fn({ kind: 'document', ...locator })),
    },
  };
  const text = openDocumentText({
    client: client as unknown as DocumentTextDeps['client'],
    snapshot: { locator, title: 'Plan', source: typed, revision: '1', share: null },
    isCopy: false,
    groupChatId: undefined,
    openEditor({ onEdit, onLoaded }) {
      type = onEdit;
      load = onLoaded;
      const show = (change: (current: string) => string) => (typed = change(typed));
      return { read: () => typed, show, pictures: () => [], destroy() {} } as unknown as ReturnType<
        DocumentTextDeps['openEditor']
      >;
    },
    async write(source): Promise<DocumentSaveOutcome> {
      written.push(source);
      if (backend.save) return backend.save(source);
      if (backend.failure) return { kind: 'failed', error: backend.failure };
      return { kind: 'saved', title: 'Plan', version: { source, revision: '2' }, hasDoubled: false };
    },
    noteShown() {},
    goOn() {},
    onNews: (one) => news.push(one),
  });
  load();
  return {
    clock,
    copies,
    reconnects,
    writes,
    getDocument,
    written,
    news,
    backend,
    text,
    /** The editor writes the text in another way than it was stored. */
    readOtherwise: (as: string) => (typed = as),
    async edit(next: string) {
      typed = next;
      type();
      await clock.advance(1000);
    },
  };
}

test('what couldn’t be saved is saved by itself, with time or as soon as the line is back', async () => {
  const { clock, reconnects, written, backend, text, edit } = open();
  backend.failure = new Error('no line');
  await edit('Plan A');
  await clock.advance(10_000);
  expect(new Set(written)).toEqual(new Set(['Plan A']));
  expect(written.length).toBeGreaterThan(1);

  written.length = 0;
  backend.failure = null;
  reconnects.tell();
  await clock.advance(100_000);
  expect(written).toEqual(['Plan A']);
  text.close();
  expect(clock.pendingMs()).toEqual([]);
});

test('who only looks at a document never writes it', async () => {
  const { clock, reconnects, written, text, readOtherwise } = open();
  readOtherwise('Plan, as the editor would write it');
  text.flush();
  text.retrySave();
  reconnects.tell();
  text.close();
  await clock.advance(100_000);
  expect(written).toEqual([]);
});

test('who opens a document again while it is saved goes on with their own words, whatever has arrived', () => {
  const { text, written, copies } = open({ source: 'Newest', base: { source: 'Oldest', revision: '0' } });
  expect(text.editor.read()).toBe('Newest');
  expect(written).toEqual(['Newest']);
  text.close();
  // The one of the snapshot is newer than what the words build on.
  expect(copies).toEqual([]);
});

test('what others add while one types on over a slow line comes once', async () => {
  const { backend, text, edit } = open();
  const answers: (() => void)[] = [];
  backend.save = (source) => {
    const { promise, resolve } = Promise.withResolvers<DocumentSaveOutcome>();
    const version = { source: `Theirs.\n\n${source.split('\n').at(-1)}`, revision: source };
    answers.push(() => resolve({ kind: 'saved', title: '', version, hasDoubled: false }));
    return promise;
  };
  for (const word of [' A', ' B', ' C']) {
    await edit(text.editor.read() + word);
    if (word !== ' A') answers.shift()!();
  }
  answers.shift()!();
  await expect.poll(() => text.editor.read()).toBe('Theirs.\n\nPlan A B C');
  text.close();
});

test('a text that the backend refuses is sent again only after a change, or when asked for', async () => {
  const { clock, written, news, backend, text, edit } = open();
  backend.failure = hostRefusal(DOCUMENT_INVALID, 'At most 10 characters.');
  await edit('Plan, too long');
  text.flush();
  await clock.advance(100_000);
  expect(written).toEqual(['Plan, too long']);
  expect(news).toEqual([{ kind: 'invalid', reason: 'At most 10 characters.' }]);
  text.retrySave();
  backend.failure = null;
  await edit('Plan');
  await edit('Plan B');
  expect(written).toEqual(['Plan, too long', 'Plan, too long', 'Plan', 'Plan B']);
  expect(news.at(-1)).toBeNull();
  text.close();
});

test('a read that answers late takes nothing back that was saved meanwhile', async () => {
  const { writes, getDocument, text, edit } = open();
  const version = (source: string, revision: string) => ({
    locator: { storeId: 'store', documentId: 'plan' },
    title: 'Plan',
    source,
    revision,
    share: null,
  });
  const late = Promise.withResolvers<ReturnType<typeof version>>();
  getDocument.mockReturnValueOnce(late.promise).mockResolvedValue(version('Plan A', '2'));
  writes.tell();
  await edit('Plan A');
  late.resolve(version('Plan', '0'));
  await expect.poll(() => getDocument.mock.calls.length).toBe(2);
  expect(text.editor.read()).toBe('Plan A');
  text.close();
});

test('others’ changes show though a read of them failed', async () => {
  const { writes, reconnects, getDocument, text } = open();
  const locator = { storeId: 'store', documentId: 'plan' };
  const answerWith = (source: string) =>
    getDocument.mockResolvedValueOnce({ locator, title: 'Plan', source, revision: source, share: null });
  getDocument.mockRejectedValueOnce(new Error('no line'));
  writes.tell();
  // More has changed before the first answer.
  answerWith('Plan A');
  writes.tell();
  await expect.poll(() => text.editor.read()).toBe('Plan A');

  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  getDocument.mockRejectedValueOnce(new Error('no line'));
  writes.tell();
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled());
  answerWith('Plan B');
  reconnects.tell();
  await expect.poll(() => text.editor.read()).toBe('Plan B');
  text.close();
});

test('two computers that put back what the other takes away come to an end', async () => {
  const { clock, writes, getDocument, written, backend, text, edit } = open();
  const locator = { storeId: 'store', documentId: 'plan' };
  await edit('Plan A');
  backend.hadRead = 'Plan';
  for (let turn = 0; turn < 10; turn++) {
    getDocument.mockResolvedValueOnce({
      locator,
      title: '',
      source: 'Plan',
      revision: `${turn}`,
      share: null,
    });
    writes.tell();
    await clock.advance(1000);
    if (turn === 0) expect(text.editor.read()).toBe('Plan A');
  }
  expect(text.editor.read()).toBe('Plan');
  expect(written.length).toBeLessThan(6);
  text.close();
});
