import { expect, test } from 'vitest';
import { createForeverBoxOfferStore } from './foreverBoxOffer.ts';
import { createHeldFrames } from './heldFrames.ts';

test('only the newest screens are kept, and each one displaced is released once', () => {
  const dropped: string[] = [];
  const held = createHeldFrames<{ name: string }>(2, ({ name }) => dropped.push(name));
  for (const name of ['a', 'b', 'a', 'c']) held.hold(name, { name });
  expect(held.frames.get().map(([key]) => key)).toEqual(['a', 'c']);
  expect(dropped).toEqual(['a', 'b']);
  held.drop('c');
  held.drop('c');
  expect(dropped).toEqual(['a', 'b', 'c']);
  expect(held.read('c')).toBeUndefined();
});

test('an earlier view can’t withdraw a later view’s offer or claim', () => {
  const store = createForeverBoxOfferStore<{ url: string }>();
  const frame = document.createElement('div');
  const takeBack = store.offer({ url: 'a' });
  store.offer({ url: 'a' });
  takeBack();
  expect(store.readOffer()).toEqual({ url: 'a' });
  const release = store.claim(frame, { url: 'a' });
  store.claim(document.createElement('div'), { url: 'a' });
  release();
  expect(store.readClaim()).not.toBeNull();
  expect(frame.style).toHaveLength(0);

  const uncover = store.coverPreview();
  store.coverPreview();
  uncover();
  uncover();
  expect(store.isPreviewCovered()).toBe(true);
});
