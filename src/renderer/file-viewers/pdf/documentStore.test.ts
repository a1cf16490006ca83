import { expect, test } from 'vitest';
import { createPdfDocumentStore, createReadyPdfCache, type PdfDocument } from './documentStore.ts';

function openBench() {
  const opened: { arrive(): Promise<void>; isDestroyed: boolean }[] = [];
  const cache = createReadyPdfCache();
  const open = () => {
    const { promise: doc, resolve } = Promise.withResolvers<PdfDocument>();
    const entry = { isDestroyed: false, arrive: async () => {} };
    const page = { getViewport: () => ({ width: 612, height: 792 }) };
    entry.arrive = async () => {
      resolve({ numPages: 1, getPage: async () => page } as unknown as PdfDocument);
      await new Promise((done) => setTimeout(done));
    };
    opened.push(entry);
    return { doc, close: () => void (entry.isDestroyed = true) };
  };
  return { opened, storeOf: (key: string) => createPdfDocumentStore(key, { cache, open }) };
}

test('a PDF is opened once for all its views, and kept until another one has been closed', async () => {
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

test('a PDF that is still loading is dropped when its last view closes', async () => {
  const { opened, storeOf } = openBench();
  const store = storeOf('a');
  store.arm()();
  expect(opened[0]?.isDestroyed).toBe(true);
  await opened[0]?.arrive();
  expect(store.snapshots.get().kind).toBe('loading');
});
