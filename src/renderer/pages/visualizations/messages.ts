import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  retry: 'Retry',
  failed: 'Couldn’t draw this',
  tookTooLong: 'This took too long to draw',
  ended: 'This was stopped because it slowed the computer down',
  unavailable: 'Couldn’t prepare this drawing',
  enlarge: 'Enlarge',
  postedIn: 'Posted in {channel}',
});
