import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  used: "You've used {percent}% of this week's usage",
  pace: '{count, plural, one {At this pace, it lasts about one more day.} other {At this pace, it lasts about # more days.}}',
  resets: 'Resets {day} at {time}',
  resetsToday: 'Resets today at {time}',
  referFriend: 'Refer a friend',
  getMoreUsage: 'Get more usage',
  dismiss: { text: 'Dismiss', context: 'a warning about the usage' },

  seatOffer: 'Your team can give your seat more. {resets}',
  ownSeatOffer: 'A higher-tier seat has more. {resets}',
  requestMoreUsage: 'Request more usage',
  requestSent: 'Your admin knows that you need more',
});
