import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  continue: 'Continue',
  signOut: 'Sign out',

  next: { text: 'Next', context: 'to the next step' },
  back: { text: 'Back', context: 'to the step before' },
  skip: 'Skip',
  meetPrompt: 'Find me a quiet train to the coast',
  jobTrips: 'I plan your trips and keep the bookings together',
  jobGarden: 'I remember what needs watering, and when',
  jobNumbers: 'I turn the week’s numbers into one page',
  jobInvoices: 'I chase the invoices nobody likes to chase',
});
