import { expect, test } from 'vitest';
import { createCanvasAnnotations } from './annotations.ts';

const selection = {
  stack: [{ label: 'Peas' }],
  tag: 'p',
  text: 'Peas',
  rect: { x: 0, y: 0, width: 9, height: 9 },
};

test('a page with the maximum number of comments refuses another, and loses none', () => {
  const store = createCanvasAnnotations();
  store.setScope('beds');
  const added = Array.from({ length: 65 }, (_, index) => store.add(selection, `Note ${index}`));
  expect(added.findIndex((annotation) => annotation === null)).toBe(64);
  expect(store.view.get().annotations).toEqual(added.slice(0, 64));
  store.remove(added[0]!.id);
  expect(store.add(selection, 'One more')).toMatchObject({ note: 'One more' });
});

test('a comment being written when the window closes is saved once, and an edit replaces the original', () => {
  const store = createCanvasAnnotations();
  store.setScope('beds');
  const { id } = store.add(selection, 'Water')!;
  store.setUnfinished('beds', { selection, note: 'Water twice ', annotationId: id });
  store.setUnfinished('shed', { selection, note: 'Pai', annotationId: null });
  store.setUnfinished('pond', { selection, note: ' ', annotationId: null });
  store.saveUnfinished();
  store.saveUnfinished();
  const notes = ['beds', 'shed', 'pond'].map((scope) => {
    store.setScope(scope);
    return store.view.get().annotations.map(({ note }) => note);
  });
  expect(notes).toEqual([['Water twice'], ['Pai'], []]);
});

test('each page keeps its own comments, also when sent ones are restored', () => {
  const store = createCanvasAnnotations();
  store.setScope('beds');
  const sent = [store.add(selection, 'Water')!, store.add(selection, 'Weed')!];
  store.setScope('shed');
  expect(store.view.get()).toEqual({ annotations: [], departure: 'parked' });
  store.add(selection, 'Paint');
  store.setScope('beds');
  store.clear();
  const newer = store.add(selection, 'Harvest');
  store.restore('beds', sent);
  store.restore('beds', sent);
  expect(store.view.get().annotations).toEqual([...sent, newer]);
});
