import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  tasks: 'Tasks',
  close: 'Close tasks',
  filter: 'Show tasks',
  all: 'All',
  needsYou: 'Needs you',
  open: { text: 'Open', context: 'Filter for the tasks that are not finished' },
  finished: 'Finished',
  noneNeedYou: 'Nothing needs you right now',
  noneOpen: 'No open tasks',
  noneFinished: 'No finished tasks',
  emptyTitle: 'No tasks yet',
  emptyHint: 'Give a Bot something to do. What it works on alongside your chat shows up here.',
  emptySample: 'Comparing quotes…',
  loading: 'Loading tasks',
  readFailed: 'Couldn’t load the tasks of some Bots',
  retry: 'Retry',
  unasked: 'Quiet tasks of {count, plural, one {# other Bot} other {# other Bots}} aren’t shown',
  askMore: 'Load more',
  newTask: 'New task',
});
