import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  unknownMessage: 'This message can’t be shown in this version of Orvo Bot. Update Orvo Bot to see it.',
  unknownMessageWithText: 'Update Orvo Bot to see the full message',
  retiredMessage: 'This message type is no longer supported in Orvo Bot',
  profile: '{name} profile',
  contactSupport: 'If this keeps happening, write to <0>{SUPPORT_EMAIL}</0>.',

  feedbackQuestion: 'Was this helpful?',
  meetingFeedbackQuestion: 'Was I helpful in this meeting?',
  feedbackThanks: 'Thanks for your feedback',
  helpful: 'Yes',
  unhelpful: 'No',
  answerFailed: 'Couldn’t send your answer',
});

export const handoffText = defineMessages({
  title: 'Your turn on the computer',
  takeOver: 'Take over',
  done: 'I’m done',
  skip: 'Skip',
  screen: 'The Bot’s screen',
  failed: 'Couldn’t hand the computer back. Try again.',
  handedBack: 'Handed back',
  skipped: 'Skipped',
});
