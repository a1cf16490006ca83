import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  startingThread: 'Starting…',
  threadNotStarted: 'Couldn’t start a thread',
  findInChat: 'Find in chat',
  details: 'Details of {name}',
  usingComputer: '{name} is using its computer',
  exchangeBetween: 'Conversation between {name} and {peer}',

  refused: '{name} didn’t accept the message',

  started: '{name} is working',
  replied: '{name} replied',
  stopped: '{name} stopped without replying',
  finished: '{name} finished',
  reply: '{name}: {reply}',

  entryFurtherBack: 'This message is far back. Try again to look further.',
  entryOutOfReach: 'Couldn’t get to this message. It’s too far back, or no longer there.',

  runRunning: { text: 'Running', context: 'a run' },
  runSucceeded: { text: 'Done', context: 'a run' },
  runFailed: { text: 'Failed', context: 'a run' },
  runStopped: { text: 'Stopped', context: 'a run' },
  runInterrupted: { text: 'Interrupted', context: 'a run' },
  runUnknown: 'Status unavailable',
});
