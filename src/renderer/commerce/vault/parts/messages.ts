import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  cancel: 'Cancel',
  save: 'Save',
  remove: 'Remove',
  removing: 'Removing',
  saveFailed: 'Couldn’t save it. Try again.',
  removeFailed: "Couldn't remove it. Try again.",
  tooLong: { text: 'Up to {most, plural, one {# character} other {# characters}}', context: 'below a field' },
  country: 'Country',
  street: 'Street',
  apartment: 'Apartment, suite, floor',
  city: 'City',
  region: 'State or region',
  postalCode: 'Postal code',
  missingStreet: 'Enter the street',
  hints: 'Hints',
  hintsHint: 'Tell Bot when to use this entry',
});
