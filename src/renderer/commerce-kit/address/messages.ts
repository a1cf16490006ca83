import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  country: 'Country',
  findCountry: 'Find a country',
  noCountry: 'No country of that name',
  chooseCountry: 'Choose a country',
  street: 'Street',
  enterStreet: 'Enter a street',
  byHand: 'Enter the address by hand',
  city: 'City',
  enterCity: 'Enter a city',
  state: 'State',
  chooseState: 'Choose a state',
  postalCode: 'Postal code',
  enterPostalCode: 'Enter a postal code',
  malformedPostalCode: 'This postal code doesn’t fit the country',
});
