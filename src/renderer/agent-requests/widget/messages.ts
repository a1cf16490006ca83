import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  chooseAll: 'Choose all that apply',
  selected: 'Selected',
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
  unreadableOrder:
    'Part of this order can’t be shown, so it can’t be paid here. Ask Orvo Bot to send it again.',
  unreadableRules:
    'Part of this change to your rules can’t be shown, so it can’t be saved here. Ask Orvo Bot to send it again.',
  readOnly: 'This can’t be answered from here.',
  freshTeamBot: 'Started a fresh Team Bot',
  openBot: 'Open {name}',
});
