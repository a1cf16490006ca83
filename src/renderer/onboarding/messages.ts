import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  continue: 'Continue',
  signOut: 'Sign out',

  next: { text: 'Next', context: 'to the next step' },
  back: { text: 'Back', context: 'to the step before' },
  skip: 'Skip',
});
