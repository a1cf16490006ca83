import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Meeting chat message',
  connector: 'The meeting chat',
  internal: 'Internal meeting',
  toEveryone: 'To everyone',
  privateToParticipant: 'Private reply to participant {privateTo}',
  privateToName: 'Private reply to {recipientName}',
  tooLong: '{count, plural, one {# character} other {# characters}} too long for the meeting chat',
  interrupted: 'The send was interrupted — check the meeting chat to see whether it went out',
  refused: 'Nothing was sent: the meeting chat refused it',
});
