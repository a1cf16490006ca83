import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  dining: 'Restaurants',
  picks: 'Dining picks',
  restaurant: 'Restaurant',
  waitMinutes: 'Waitlist {min}–{max} min',
  waitlistOpen: 'Waitlist open',
  reserved: 'Reserved {date} at {time} for {partySize}',
  waitlisted: 'On the waitlist for {partySize}',
  waitlistedArriveBy: 'On the waitlist for {partySize}. Arrive by {arriveBy}',
  cardRequired: 'Needs a card to hold the table. Finish booking on Yelp.',
  noTimesHere: 'No times Orvo Bot can book near {time}',
  joinWaitlist: 'Join waitlist',
  joinWaitlistAt: 'Join the waitlist at {name}',
  openYelp: 'View on Yelp',
  openYelpFor: 'View {name} on Yelp',
  finishOnYelp: 'Finish on Yelp',
  book: 'Book {name} for {partySize} at {time} on {date}',
  joinFor: 'Join the waitlist at {name} for {partySize}',
  timeOnYelp: 'Book {name} at {time} on Yelp',
  searched: 'Table for {partySize} · {date}, {time}',
  reservation: '{name}: {outcome}',
});
