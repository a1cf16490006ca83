import { expect, test } from 'vitest';
import { libraryPinKey, parseLibraryPin } from './libraryPin.ts';

const media = { kind: 'image', source: 'a.png', name: '', timestampMs: 5 };
const canvas = (canvasId: string) => ({ kind: 'page', page: { kind: 'canvas', storeId: 's', canvasId } });

test('two ways to write a canvas id make the same pin', () => {
  const [plain, other] = ['Plan', ' plan '].map((id) => parseLibraryPin(canvas(id)));
  expect(plain).not.toBeNull();
  expect(libraryPinKey(plain!)).toBe(libraryPinKey(other!));
});

test('a pin keeps only what belongs to its kind', () => {
  expect(parseLibraryPin({ kind: 'app', key: 'k', page: {}, more: 1 })).toEqual({ kind: 'app', key: 'k' });
  expect(
    parseLibraryPin({ kind: 'media', media: { kind: 'link', url: 'u', name: 'n', timestampMs: '5' } }),
  ).toEqual({ kind: 'media', media: { kind: 'link', url: 'u', timestampMs: null } });
});

test.each([
  ['an unknown kind', { kind: 'note', key: 'k' }],
  ['an empty key', { kind: 'app', key: '' }],
  ['a canvas id with a path', canvas('../x')],
  ['a name that is too long', { kind: 'media', media: { ...media, name: 'x'.repeat(2049) } }],
  [
    'a source with which its key is too long',
    { kind: 'media', media: { ...media, source: 'x'.repeat(2048) } },
  ],
])('%s is refused', (_, pin) => {
  expect(parseLibraryPin({ kind: 'media', media })).not.toBeNull();
  expect(parseLibraryPin(pin)).toBeNull();
});
