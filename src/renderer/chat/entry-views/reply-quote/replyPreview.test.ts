import { expect, test } from 'vitest';
import { sent } from '../../rows/testing/sampleEntries.ts';
import { replyPreviewOf } from './replyPreview.ts';

test.each([
  [
    { type: 'calendar-event', event: { title: 'Lunch' } },
    { kind: 'card', title: 'Lunch' },
  ],
  [
    { type: 'slack-draft', draft: { body: 'Hi' } },
    { kind: 'card', title: 'Hi' },
  ],
  [
    { type: 'canvas', target: {} },
    { kind: 'card', type: 'canvas', title: undefined },
  ],
  [
    { type: 'attachment', url: 'file:///33b6.csv', name: 'prices.csv' },
    { kind: 'file', name: 'prices.csv' },
  ],
  [{ type: 'link', url: 'https://a.test' }, { kind: 'link' }],
])('what a reply quotes of payload %#', (message, preview) =>
  expect(replyPreviewOf(sent('a', message))).toMatchObject(preview),
);
