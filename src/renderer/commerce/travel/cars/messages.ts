import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: 'Back to the chat',
  backToFirst: 'Back to the previous car',
  included: 'What’s included',
  conditions: 'Good to know',
  others: 'Other cars',
  price: 'Price',
  perDay: 'Per day',
  basePrice: 'Rental',
  taxes: 'Taxes',
  fees: 'Fees',
  total: 'Total',
  atCounter: 'Due at the counter',
  checking: 'Checking extras and the full price…',
  notChecked: 'Extras and the full price aren’t checked yet',
  check: 'Check extras and the full price',
  notAsked: 'The question couldn’t be sent. Try again in a moment.',
  seeCar: 'See this car',
  checkingCounter: 'Checking hours and phone…',
});
