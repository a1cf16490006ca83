import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reveal: 'Show {label}',
  conceal: 'Hide {label}',
  country: 'Country',
  suggestedAddresses: 'Suggested addresses',
  useSavedAddress: 'Use a saved address',
  newAddress: 'Enter a new address',
});
