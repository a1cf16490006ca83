import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  attention: 'Needs you',
  unread: 'New replies',
  working: 'In progress',
  idle: { text: 'Open', context: 'Heading over the tasks that are not finished' },
  done: 'Finished',
  waits: 'Waiting for your answer',
  fromRoutine: 'From a routine',
  files: '{count, plural, one {# file} other {# files}}',
  finishNamed: 'Mark {name} as finished',
  archive: { text: 'Archive', context: 'Button that takes a finished task off the list' },
  archiveNamed: 'Archive {name}',
  starting: 'Starting…',
  answered: 'Answered in the chat',
  undelivered: 'Not delivered. It’s kept in the chat',
  unfinished: 'Didn’t finish. See the chat',
  onlyFiles: 'Files without a message',
  dismiss: 'Dismiss',
});
