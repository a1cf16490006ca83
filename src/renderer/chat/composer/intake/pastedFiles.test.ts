import { expect, test } from 'vitest';
import { pastedImageFileOf } from './pastedFiles.ts';

test.each([
  [' data:image/JPEG;base64,AA\nEC ', 'pasted-image.jpg'],
  ['data:image/svg+xml;base64,AAEC', 'pasted-image.svg'],
  ['data:image/png;base64,not base64!', undefined],
  ['data:text/html;base64,AAEC', undefined],
])('pasting %j gives the file %s', (pasted, name) => {
  expect(pastedImageFileOf(pasted)?.name).toBe(name);
});
