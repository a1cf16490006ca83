import { expect, test } from 'vitest';
import { payloadSummaryText } from './payloadSummary.ts';

test.each([
  [{ type: 'poll', title: ' Lunch ', items: [{ text: 'Soup', title: 'Lunch' }] }, 'Lunch\nSoup'],
  [{ type: 'poll', token: 'secret', a: { b: { c: { text: 'too deep' } } } }, undefined],
  [{ type: 'phone-call', summary: ' ', title: 'Call' }, undefined],
  [{ type: 'poll', text: `a${'😀'.repeat(300)}` }, `a${'😀'.repeat(199)}…`],
])('what can be read of payload %#', (payload, summary) => {
  expect(payloadSummaryText(payload)).toBe(summary);
});
