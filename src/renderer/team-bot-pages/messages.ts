import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  browse: 'Browse team Bots',
  configure: 'Set up {name}',
});
