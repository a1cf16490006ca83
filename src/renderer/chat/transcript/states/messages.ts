import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  hello: 'Hello, I’m {name}',
  helloLead: 'What can I take off your hands?',
  groupHello: 'This is the start of {name}',
  groupLead: 'Write to everyone, or mention one Bot with @.',

  loading: 'Opening the conversation',
  unread: 'Couldn’t open the conversation',
  unreadDetail: 'Nothing is lost. It loads again as soon as {name} can be reached.',
  stale: 'Couldn’t look for new messages',
  staleDetail: 'You’re seeing the conversation as it last was.',
  catchingUp: 'Looking for new messages',
  searching: 'Searching older messages…',
  tryAgain: 'Try again',
  asleep: 'Your Bots’ computer is asleep',
  asleepDetail: 'Wake it to see the newest messages. Writing to {name} wakes it too.',
  wakeUp: 'Wake it up',
  wakingUp: 'Your Bots’ computer is waking up',
  unreachable: 'Your Bots can’t be reached',
  unreachableDetail:
    'The app keeps trying. Messages you send in the meantime are kept, then sent automatically.',

  threadMissing: 'Thread not found',
  threadMissingDetail: '{name} doesn’t have this thread. It may have been deleted, or the link may be wrong.',
  closeThread: 'Close thread',
});
