import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  hangUp: 'Hang up',
  inProgressWith: 'Voice chat in progress, with {name}',
  ended: 'Ended',
  endedAfter: '{length} · Ended',
});
