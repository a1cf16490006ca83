import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  label: 'Invitation to a Bot',
  opening: 'Opening the invitation…',
  invitedYou: '<0>{name}</0> invited you',
  invitation: 'Accept to add this Bot to your sidebar. You get a conversation of your own with it.',
  notAccepted: 'Couldn’t add the Bot. Try again.',
  notNow: 'Not now',
  accept: 'Accept invitation',
  close: 'Close',
  tryAgain: 'Try again',
  switchAccount: 'Switch account',
  wrongAccount: 'This invitation isn’t for this account',
  wrongAccountDetail:
    'It was sent to another address, or has already been used. Switch to the account that was invited, then open the link again.',
  ended: 'This invitation is no longer valid',
  endedDetail: 'It expired or was withdrawn. Ask whoever sent it for a new one.',
  endedNamedDetail: 'It expired or was withdrawn. Ask {name} for a new one.',
  invalid: 'This invitation can’t be used',
  invalidDetail: 'The link may be incomplete, or no longer valid. Ask for a new one.',
  unavailable: 'Couldn’t open the invitation',
  unavailableDetail: 'Check your connection and try again.',
});
