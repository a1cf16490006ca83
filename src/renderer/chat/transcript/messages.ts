import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  threadNotStarted: 'Couldn’t start a thread',
  threadMissing: 'This thread isn’t there',
  threadMissingDetail: '{name} has no such thread. It may have been deleted, or the link is wrong.',
  closeThread: 'Close thread',
  findInChat: 'Find in chat',
  details: 'Details of {name}',
  usingComputer: '{name} is using its computer',
  exchangeBetween: 'Conversation between {name} and {peer}',

  hello: 'Hello, I’m {name}',
  helloLead: 'What can I take off your hands?',
  groupHello: 'This is the start of {name}',
  groupLead: 'Write to everyone, or mention one Bot with @.',
  loading: 'Opening the conversation',
  unread: 'Couldn’t open the conversation',
  unreadDetail: 'Nothing is lost. It loads again as soon as {name} can be reached.',
  stale: 'Couldn’t look for new messages',
  staleDetail: 'You see the conversation as it last was.',
  catchingUp: 'Looking for new messages',
  tryAgain: 'Try again',
  asleep: 'Your computer is asleep',
  asleepDetail: 'Wake it to see the newest messages. Writing to {name} wakes it too.',
  wakeUp: 'Wake it up',
  wakingUp: 'Your computer is waking up',
  unreachable: 'Your Bots can’t be reached',
  unreachableDetail:
    'The app keeps trying. The messages you send meanwhile are kept, and are sent automatically.',
  refused: '{name} didn’t take the message',

  started: '{name} is working',
  replied: '{name} replied',
  stopped: '{name} stopped without replying',
  finished: '{name} finished',
  reply: '{name}: {reply}',

  entryFurtherBack: 'This message is far back. Another try looks further.',
  entryOutOfReach: 'Couldn’t get to this message. It’s too far back, or no longer there.',

  runRunning: { text: 'Running', context: 'a run' },
  runSucceeded: { text: 'Done', context: 'a run' },
  runFailed: { text: 'Failed', context: 'a run' },
  runStopped: { text: 'Stopped', context: 'a run' },
  runInterrupted: { text: 'Interrupted', context: 'a run' },
  runUnknown: 'Status unavailable',
});
