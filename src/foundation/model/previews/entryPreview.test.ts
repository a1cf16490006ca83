import { expect, test } from 'vitest';
import { englishTexts } from '../../messages/testing/englishTexts.ts';
import { type LastEntry, lastEntryPreviewText } from './entryPreview.ts';

const image = { kind: 'image', count: 2 };

test.each<[LastEntry, string]>([
  [
    { kind: 'text', text: '# Plan\n\n- **Two** [trains](https://a.example)\n```js\nlet a\n```' },
    'Plan Two trains',
  ],
  [{ kind: 'text', text: '```js\nlet a' }, 'Code'],
  [{ kind: 'text', text: '```npm i``` installs [it][1].[^n][^m]' }, 'npm i installs it.'],
  [
    { kind: 'text', text: '[![The beds](https://a.example/b.png)](https://a.example/b) are in.' },
    'The beds are in.',
  ],
  [{ kind: 'attachment', count: 0 }, 'Sent 1 file'],
  [{ kind: 'attachment', count: 3, kinds: [image] }, 'Sent 3 images'],
  [
    { kind: 'attachment', count: 5, kinds: [image, { kind: 'hologram', count: 1 }, image] },
    'Sent 5 files: 4 images and 1 file',
  ],
  [{ kind: 'link', url: 'https://www.a.example/b' }, 'a.example/b'],
])('%j is previewed as "%s"', (entry, line) => {
  expect(lastEntryPreviewText(entry, undefined, englishTexts)).toBe(line);
});
