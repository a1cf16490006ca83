import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  dismiss: 'Dismiss',
  andThen: { text: 'then', context: 'between two key strokes' },
});
