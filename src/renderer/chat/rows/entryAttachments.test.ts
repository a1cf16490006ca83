import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { attachedTo } from './entryAttachments.ts';

const sent = (images: object[]) => {
  const message = { type: 'text', content: '', images };
  return attachedTo({ kind: 'send-message', id: 'e', message } as TranscriptEntry);
};

test('a file name can’t make a script look like a PDF, and an SVG counts as a file, not as an image', () => {
  const { images, attachments } = sent([
    { url: '/agents/a/1.png' },
    { url: '/agents/a/2', name: 'invoice\u202efdp.sh' },
    { url: '/agents/a/3.svg' },
  ]);
  expect(images.map(({ name }) => name)).toEqual(['1.png']);
  expect(attachments.map(({ name, kind }) => [name, kind])).toEqual([
    ['invoicefdp.sh', 'text'],
    ['3.svg', 'text'],
  ]);
});
