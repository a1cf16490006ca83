import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  app: { text: 'App', context: 'of a connector whose name isn’t known' },
  frame: 'App of {name}',
  unavailable: 'Couldn’t open this app',
  ended: 'This app was stopped because it slowed the computer down',
  retry: 'Retry',
});
