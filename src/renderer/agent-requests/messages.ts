import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  resources: 'What this Bot works with',
  open: { text: 'Open', context: 'a verb' },
});
