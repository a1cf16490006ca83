import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  // Blocks of data
  editData: 'Edit data',
  showData: 'Show data',
  hideData: 'Hide data',
  noRenderer: 'No renderer for `{kind}`',
  calendarDay: 'Calendar day',

  // Tasks
  emptyTask: 'Empty task',
});
