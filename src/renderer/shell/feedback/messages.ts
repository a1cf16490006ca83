import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Send feedback',
  question: 'What should we know?',
  placeholder: 'What happened, or what would be better',
  includeChat: 'Include this chat',
  chatDetail: 'Lets us look at your chat with {name}',
  chatPrivate: 'Off, since privacy mode is on. Select it to make an exception.',
  includeDiagnostics: 'Include diagnostics',
  diagnosticsDetail: 'The app’s version, and what kind of computer it runs on',
  wantsAnswer: 'I’d like an answer',
  answerDetail: 'By email, to {email}',
  notSent: 'Couldn’t send your feedback. Nothing was lost. Try again.',
  cancel: 'Cancel',
  send: 'Send',
  tryAgain: 'Try again',
  sent: 'Thank you. We read all feedback.',
});
