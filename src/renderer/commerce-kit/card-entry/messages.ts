import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  card: 'Card',
  chooseCard: 'Choose a card',
  testCard: 'Test card',
  withoutFunds: 'Test card without funds',
  wrongNumber: 'Test card with a wrong number',
  asksOwner: 'Test card that you confirm',
  ownerRefuses: 'Test card that you don’t confirm',
  asksEachTime: 'Test card that you confirm each time',
  slowBank: 'Test card of a slow bank',
  lostAnswer: 'Test card whose answer gets lost',
  numberIsWrong: 'This card number is wrong. Check it, or choose another card.',
  somethingWrong: 'Something went wrong. Try again.',
});
