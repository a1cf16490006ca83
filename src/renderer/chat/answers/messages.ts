import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  answerFailed: "Your answer didn't go through. Check your connection and try again.",
  answerTooLate: 'This request had already been answered or closed.',
  answerRefused: 'Your answer wasn’t accepted. This request may no longer be open.',
  answerChanged: 'This has changed. Look at it again.',
  waitingFor: 'Waiting for {name}',
  waitingForMember: 'Waiting for another member',
  readOnly: 'This can’t be answered from here.',
  hiddenCharacter: 'Invisible character',
  wholeSize:
    '{lines, plural, one {# line} other {# lines}}, {characters, plural, one {# character} other {# characters}} in all, shown above',
});

/** Here because room is kept for these buttons before a draft's card has loaded. */
export const draftButtons = defineMessages({
  send: 'Send',
  sendMessage: 'Send message',
  discard: 'Discard',
  needsApproval: 'Needs approval',
  disableDrafts: 'Disable drafts for Bot',
});
