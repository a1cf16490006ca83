import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  close: 'Close',
  dismiss: 'Dismiss',
  moreChoices: 'More choices',
  removeMember: { text: 'Remove', context: 'a member from a list' },
  selectOption: 'Select an option',
  andThen: { text: 'then', context: 'between two key strokes' },
});
