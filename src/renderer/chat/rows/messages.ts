import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  today: 'Today {time}',
  yesterday: 'Yesterday {time}',
  dayAndTime: '{0} {time}',

  you: 'You',
  owner: 'Owner',
  bot: 'Bot',
  someone: 'Someone',
});
