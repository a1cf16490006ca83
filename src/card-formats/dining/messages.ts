import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reserved: 'reserved {date} {time} for {partySize}',
  waitlisted: 'on the waitlist for {partySize}',
  onTheWay: 'on the way for {partySize}, arriving in {min}-{max} min',
  cardRequiredWithLink: 'needs a card to book: {link}',
  cardRequired: 'needs a card to book on {provider}',
  finishOn: { text: 'finish on {provider}', context: 'A link to the site on which a table is booked' },
});
