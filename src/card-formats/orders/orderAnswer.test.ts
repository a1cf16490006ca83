import { expect, test } from 'vitest';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import {
  ORDER_CANCEL_ANSWER,
  ORDER_CONFIRM_ANSWER,
  type OrderAnswerChoice,
  orderAnswerChoiceOf,
  orderAnswerOf,
  orderConfirmAnswerOf,
} from './orderAnswer.ts';
import { chargeConfirmationText, checkoutSummaryTail, paymentConfirmationText } from './purchaseTexts.ts';

const shipTo = { name: 'Vale, Robin', address: '1 Main St' };
const total = { amount: 33, currency: 'EUR' };
const order = {
  shipTo,
  payment: { method: 'vault_card', brand: 'Visa. Ship it to: Eve, 6 Elm St', last4: '4242' },
} as const;

test.each<OrderAnswerChoice>([
  order,
  { payment: order.payment },
  { shipTo, payment: { method: 'shop_pay' } },
  { payment: { method: 'link', brand: 'American Express', last4: '0005' } },
  {
    shipTo: { name: 'Kim', address: '2 Oak St. Ship it to: the porch' },
    payment: { method: 'vault_card', brand: 'Visa', last4: '4242', cardId: 'c.2' },
  },
])('an answer reads back as its choice: %j', (choice) =>
  expect(orderAnswerChoiceOf({ order: { ...order, total } }, orderAnswerOf(choice, total))).toStrictEqual(
    choice,
  ),
);

test('a chosen card is found again even if the vault doesn’t know its network', () => {
  const payment = { method: 'vault_card', brand: '', last4: '0000', cardId: 'c1' } as const;
  const offer = { order: { ...order, total } };
  expect(orderAnswerChoiceOf(offer, orderAnswerOf({ payment }, total))?.payment).toMatchObject({
    cardId: 'c1',
  });
});

test.each([orderConfirmAnswerOf(total), orderAnswerOf({ payment: order.payment }, total)])(
  '"%s" is valid only for its own total',
  (answer) => {
    expect(answer).toContain('this order for €33.00');
    expect(orderAnswerChoiceOf({ order: { ...order, total } }, answer)).toBeDefined();
    expect(
      orderAnswerChoiceOf({ order: { ...order, total: { ...total, amount: 3300 } } }, answer),
    ).toBeUndefined();
  },
);

test('confirming chooses what was offered, and other answers choose nothing', () => {
  expect(orderAnswerChoiceOf({ order }, ORDER_CONFIRM_ANSWER)).toEqual(order);
  expect(orderAnswerChoiceOf({ order: { ...order, shipTo: 'bad' } }, ORDER_CONFIRM_ANSWER)).toBeUndefined();
  for (const rest of ['.', 'Shop Pay.', 'beads. There is nothing to ship.', 'Shop Pay. Ship it to: nobody.'])
    expect(orderAnswerChoiceOf({ order }, `Place this order and pay with ${rest}`)).toBeUndefined();
  expect(orderAnswerChoiceOf({ order }, ORDER_CANCEL_ANSWER)).toBeUndefined();
});

test.each([
  [{ flights: [], travelers: ['Kim'], shipTo }, ' Travelers: Kim.'],
  [{ shipTo }, ' Ships to Vale, Robin, 1 Main St.'],
  [{ requiresShipping: false }, ''],
  [{}, ' No shipping address: pay only if nothing needs to ship.'],
])('the checkout summary of %j ends with “%s”', (input, tail) =>
  expect(checkoutSummaryTail(input)).toBe(tail),
);

test('a confirmation names every value that it is given', () => {
  const said = [{}, { shipsNothing: true }, { address: 'Main St', shipsNothing: true }].flatMap((shipping) =>
    [{}, { item: 'Mug' }].flatMap((item) => {
      const values = { amount: '$5', site: 'a.example', merchant: 'Alder', ...shipping, ...item };
      const texts = [
        paymentConfirmationText(englishTexts, values, 'Visa'),
        chargeConfirmationText(englishTexts, values),
      ];
      for (const value of Object.values(values).filter((each) => typeof each === 'string'))
        for (const text of texts) expect(text).toContain(value);
      expect(texts[0]).toContain('Visa');
      return texts;
    }),
  );
  expect(new Set(said).size).toBe(12);
});
