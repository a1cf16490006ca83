import { defineMessages } from '../../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  book: 'Book this flight',
  bookOnSite: 'Continue to booking',
  requested: 'Booking requested',
  notSent: 'Couldn’t ask your Bot',
  request: 'Book {trip} ({fare}) for {total}.',
  findCurrent: 'Find current prices',
  checkAgain: 'Check the price again',
});
