import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { makeManual } from '../../../local-cloud/scripted-bot/sample-files/documents.ts';
import { linksOfPage } from './pdfLinks.ts';

test('a PDF page’s links cover their words, and lead to a website or a place in the document', async () => {
  const opening = getDocument({ data: new Uint8Array(makeManual(3)), verbosity: 0 });
  const links = await linksOfPage(await opening.promise, 1);
  expect(links).toMatchObject([
    { label: 'The maker', target: { url: 'https://example.com/radiators' } },
    { label: 'To the last page', target: { pageNumber: 3, down: 72 / 792 } },
  ]);
  expect(links[0]?.box).toMatchObject({ left: 64 / 612, top: (792 - 75) / 792 });
  await opening.destroy();
});
