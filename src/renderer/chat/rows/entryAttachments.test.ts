import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { attachedTo } from './entryAttachments.ts';

const sent = (images: object[]) => {
  const message = { type: 'text', content: '', images };
  return attachedTo({ kind: 'send-message', id: 'e', message } as TranscriptEntry);
};

test('a file shows as what it is, whatever its name and its sender make of it', () => {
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
