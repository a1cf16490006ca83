import { defineMessages } from '../../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Traveler details',
  nameHint: 'Enter names as they appear on the passport',
  prefilled: 'Some details were filled in from your saved profile',
  givenName: 'First name',
  familyName: 'Last name',
  bornOn: 'Date of birth',
  gender: 'Gender',
  email: 'Email',
  phone: 'Phone',
  female: 'Female',
  male: 'Male',
  unspecified: { text: 'Unspecified', context: 'gender in a passport' },
  conflict:
    '{fields, select, email {The email address you gave differs from your profile’s} phone {The phone number you gave differs from your profile’s} other {The contact details you gave differ from your profile’s}}',
  useGivenContact: 'Use the details I gave for this booking',
  saveToProfile: 'Save these details to my profile',
  send: 'Send details',
  shownText: 'Here are the traveler details.',
  sent: 'Details sent',
  closed: 'These details are no longer needed here',
  notYours: 'These details can’t be sent from here',
  notSent: 'Couldn’t send the details. Try again.',
  incomplete: 'Check the marked fields',

  characters: 'Use letters, spaces, hyphens and apostrophes only',
  ascii: 'Use only letters A–Z, without accents or apostrophes',
  latin: 'Use Latin letters, as on the passport. Accents like é or ñ are fine',
  tooLong:
    '{maxChars, plural, one {This airline allows up to # character} other {This airline allows up to # characters}}',
  badDate: 'Enter a full date',
  futureDate: "Date of birth can't be in the future",
  badEmail: 'Enter a full email address',
  badPhone: 'Enter a phone number with its area code',
  noCountryCode: 'Choose the country code, or start the number with +',
});
