import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  offline: 'You’re offline. {name} checks this once you’re back.',
  unreachable: '{name} can’t be reached. It checks this as soon as it can.',
});
