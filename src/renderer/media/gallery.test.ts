import { expect, test } from 'vitest';
import { collectGalleryMedia } from './gallery.ts';

test('the gallery lists each picture and link once, and none from code or cards', () => {
  const content =
    '![again](/a/bay.jpg) ![The \\*bay\\* itself](/a/sea_2.jpg) See https://Example.com/tides. `https://example.com/code`';
  expect(
    collectGalleryMedia([
      { kind: 'user-attachment', id: '1', file_path: '/a/bay.jpg', file_name: ' Bay ', width: 4, height: 3 },
      { kind: 'user-attachment', id: '2', file_path: '/a/notes.pdf' },
      {
        kind: 'send-message',
        id: '3',
        message: { type: 'text', content, images: [{ url: 'data:image/png,' }] },
      },
      { kind: 'send-message', id: '4', message: { type: 'attachment', url: 'https://example.com/tides' } },
      { kind: 'send-message', id: '5', message: { type: 'connector', url: 'https://example.com/card' } },
    ]),
  ).toEqual({
    images: [
      { source: '/a/bay.jpg', name: 'Bay', width: 4, height: 3 },
      { source: '/a/sea_2.jpg', name: 'The *bay* itself', width: null, height: null },
    ],
    links: [{ url: 'https://example.com/tides' }],
  });
});
