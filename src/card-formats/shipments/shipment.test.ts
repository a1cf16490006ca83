import { expect, test } from 'vitest';
import { changedCard } from '../samples/changedCard.ts';
import { readShipmentCardStrict } from './shipment.ts';
import { readShipmentSummary } from './shipmentSummary.ts';

test('a new shipment card is refused with all its errors, in order', () => {
  const card = changedCard('shipment', { status: 'a\nb', expectedDeliveryDate: '2001-01-01', items: [] });
  expect(readShipmentCardStrict(card)).toEqual({
    errors: [
      'status must be one line.',
      expect.stringContaining('in the past'),
      'items must list 1 to 30; it has 0.',
    ],
  });
});

test('a summary may list fewer items than it counts, never more', () => {
  const summary = { kind: 'shipment', merchant: 'A', orderNumber: '1', stage: 'shipped', itemCount: 5 };
  expect(readShipmentSummary({ ...summary, items: [{ title: 'a', unknown: 1 }] })).toStrictEqual({
    ...summary,
    items: [{ title: 'a' }],
  });
  expect(readShipmentSummary({ ...summary, items: [{ title: 'a' }], itemCount: 0 })).toBeUndefined();
});
