import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  where: 'Where',
  when: 'When',
  who: 'Who',
  placeWithin: '{placeName} · within {radius}',
  totalCap: 'Up to {totalCap} total',
  freeCancellationOnly: 'Free cancellation only',
  pricesMayHaveChanged: 'These prices may have changed',
  refreshPrices: 'Refresh prices',
  flightTimes: 'Departs {departs}, arrives {arrives}',
});
