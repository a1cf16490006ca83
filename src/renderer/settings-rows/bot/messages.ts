import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notifications: 'Notifications',
  notSaved: "Couldn't save. Try again.",
  saving: 'Saving…',
  pin: 'Pin',
  unpin: 'Unpin',
});
