import { expect, test } from 'vitest';
import type { Texts } from '../foundation/messages/texts.ts';
import { localizeTrailingCards } from './cardSummaries.ts';

const cards = [
  {
    kind: 'shipment',
    merchant: 'Teashop',
    orderNumber: '7',
    stage: 'out_for_delivery',
    items: [],
    itemCount: 1,
  },
];

test.for([
  ['de', 'Gut.\n\nTeashop order 7: out for delivery.', 'Gut.\n\nübersetzt'],
  ['de', 'Teashop order 7: out for delivery', 'übersetzt'],
  ['de', 'Teashop order 7: out for delivery, I think', 'Teashop order 7: out for delivery, I think'],
  ['en', 'Teashop order 7: out for delivery.', 'Teashop order 7: out for delivery.'],
] as const)('localizes trailing card summaries for %s: %j', ([locale, message, shown]) => {
  const texts: Texts = { locale, say: () => 'übersetzt' };
  expect(localizeTrailingCards(message, { cards }, texts)).toBe(shown);
});
