import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  details: 'Event details',
  calendar: 'Calendar',
  noTitle: '(No title)',
  allDay: 'All day',
  day: 'Your day around this event',
  guests: 'Guests',
  you: '(You)',
  optional: { text: 'Optional', context: 'a guest who need not come' },
  location: 'Location',
  send: 'Send invite',
  sending: { text: 'Sending', context: 'a calendar invite' },
  sent: 'Invite sent',
  notSent: 'Invite not sent',
});
