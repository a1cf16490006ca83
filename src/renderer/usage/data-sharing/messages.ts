import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  limitsTitle: 'Keep going this week?',
  limitsBody:
    'Let your chats help improve Orvo Bot, and your weekly usage goes back to 0% now. You can change this in the settings at any time.',
  oneTimeTitle: 'Want this week’s usage back?',
  oneTimeBody:
    'You’ve used most of it. Let your chats help improve Orvo Bot, and it goes back to 0% now. You can change this in the settings at any time.',
  resetTitle: 'You’re back at 0%',
  resetBody: 'Thank you. This week’s usage starts over.',
  savedTitle: 'Thank you',
  savedBody: 'Your choice is saved. Your usage stays as it is.',
  privacyLabel: 'Privacy policy, in your browser',
  trainingNote: 'Your chats and your Bots’ work may be used to train models.',
  privacyNote: 'How your data is handled is in the <0>privacy policy</0>.',

  notNow: 'Not now',
  allow: 'Allow and reset',
  done: { text: 'Done', context: 'the user has read what became of their choice' },
  notPermitted: 'Your team decides about this.',
  notSaved: 'Couldn’t save. Try again.',

  settingNotSaved: "Couldn't save. Try again.",
});
