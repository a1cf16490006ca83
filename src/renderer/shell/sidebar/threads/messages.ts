import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  tasks: 'Tasks',
  needYou: 'Tasks, {count, plural, one {# needs you} other {# need you}}',
  moveToBottom: 'Move Tasks to the bottom of the sidebar',
  moveToHeader: 'Move Tasks next to Search',
  starting: 'Starting a task',
});
