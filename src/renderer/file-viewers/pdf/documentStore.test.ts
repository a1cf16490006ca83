import { expect, test } from 'vitest';
import { createPdfDocumentStore, createReadyPdfCache, type PdfDocument } from './documentStore.ts';

function openBench() {
  const opened: { arrive(): Promise<void>; isDestroyed: boolean }[] = [];
  const cache = createReadyPdfCache();
  const open = () => {
    const { promise, resolve } = Promise.withResolvers<PdfDocument>();
    const entry = { isDestroyed: false, arrive: async () => {} };
    const doc = {
      numPages: 1,
      getPage: async () => ({ getViewport: () => ({ width: 612, height: 792 }) }),
      loadingTask: { destroy: async () => void (entry.isDestroyed = true) },
    } as unknown as PdfDocument;
    entry.arrive = async () => {
      resolve(doc);
      await new Promise((done) => setTimeout(done));
    };
    opened.push(entry);
    return promise;
  };
  return { opened, storeOf: (key: string) => createPdfDocumentStore(key, { cache, open }) };
}

test('a document is opened once for all its holders, and again only after another has been closed', async () => {
  const { opened, storeOf } = openBench();
  const store = storeOf('a');
  const [one, other] = [store.arm(), store.arm()];
  await opened[0]?.arrive();
  one();
  one();
  expect(store.snapshots.get()).toMatchObject({ kind: 'ready', baseSize: { width: 612 } });
  other();

  const closeAgain = storeOf('a').arm();
  expect(opened).toHaveLength(1);
  closeAgain();
  const closeB = storeOf('b').arm();
  await opened[1]?.arrive();
  closeB();
  expect(opened.map(({ isDestroyed }) => isDestroyed)).toEqual([true, false]);
});

test('a document that arrives after its last holder has gone is destroyed', async () => {
  const { opened, storeOf } = openBench();
  const store = storeOf('a');
  store.arm()();
  await opened[0]?.arrive();
  expect([opened[0]?.isDestroyed, store.snapshots.get().kind]).toEqual([true, 'loading']);
});
