import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  chooseAll: 'Choose all that apply',
  yourAnswer: 'Your answer',
  dismissed: 'Dismissed',
  dismiss: 'Dismiss question',
  somethingElse: 'Something else…',
  ownAnswer: 'Your own answer',
  done: 'Done',
  submit: 'Submit',
  sending: 'Sending',
  tryAgain: 'Try again',
  movedOn: 'The conversation has moved on.',
  readOnly: 'This can’t be answered from here.',
  freshTeamBot: 'Started a fresh Team Bot',
  openBot: 'Open {name}',
});
