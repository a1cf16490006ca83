import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  transcriptOf: 'Conversation with {name}',
  today: 'Today {time}',
  yesterday: 'Yesterday {time}',
  dayAndTime: '{day}, {time}',
  you: 'You',

  hello: 'Hello, I’m {name}',
  helloLead: 'What can I take off your hands?',
  loading: 'Opening the conversation',
  unread: 'Couldn’t open the conversation',
  unreadDetail: 'Nothing is lost. It is read again by itself as soon as {name} can be reached.',
  tryAgain: 'Try again',

  working: '{name} is working',
  replied: '{name}: {reply}',
  scrollToBottom: 'Scroll to bottom',

  unknownMessage: 'This message can’t be shown in this version of Orvo Bot. Update Orvo Bot to see it.',
  unknownMessageWithText: 'Update Orvo Bot to see the full message',

  failedActions: 'Failed message actions',
  messageActions: 'Message actions',
  failedToSend: 'Failed to send',
  notDelivered: 'Not delivered yet',
  waitsToBeSent: 'Goes out once {name} can be reached',
  resend: 'Resend',
  delete: { text: 'Delete', context: 'an unsent message' },

  messageTo: 'Message {name}',
  send: { text: 'Send', context: 'a message' },
  refused: '{name} didn’t take the message',
  refusedDetail: 'It is back in the field below.',
  close: 'Close',

  turnFailed: '{name} couldn’t answer',
  turnFailedDetail: 'Your message is still there. Ask again in a moment.',
  askAgain: 'Ask again',

  unreachable: 'Your Bots can’t be reached',
  unreachableDetail: 'The app keeps trying. What you send meanwhile is kept, and goes out by itself.',
  wakingUp: 'Your computer is waking up',
});
