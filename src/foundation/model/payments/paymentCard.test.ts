import { expect, test } from 'vitest';
import { brandOf, formatExpiry, isCardNumber, isSecurityCodeFor, parseExpiry } from './paymentCard.ts';

test.each([
  ['4242424242424242', true, 'visa', '123'],
  ['4242424242424241', false, 'visa', '123'],
  ['378282246310005', true, 'amex', '1234'],
  ['2223003122003222', true, 'mastercard', '123'],
  ['6011111111111117', true, 'discover', '123'],
  ['30569309025904', true, undefined, '123'],
  ['424242424242', false, 'visa', '123'],
])('the card number %s is valid: %s, and of the brand %s', (digits, isValid, brand, code) => {
  expect([isCardNumber(digits), brandOf(digits)?.brand]).toEqual([isValid, brand]);
  expect(['123', '1234', '12a'].filter((one) => isSecurityCodeFor(digits, one))).toEqual([code]);
});

test.each([
  ['4 / 27', '04/27'],
  ['12/2030', '12/30'],
  ['0427', '04/27'],
  ['2027-04', '04/27'],
  ['12 28', '12/28'],
  ['12 2028', '12/28'],
  ['202812', '12/28'],
  ['122028', '12/28'],
  ['１２／２８', '12/28'],
  ['13/27', undefined],
  ['04/1999', undefined],
  ['04/2', undefined],
  ['', undefined],
])('the expiry "%s" reads %s', (text, want) => {
  const expiry = parseExpiry(text);
  expect(expiry && formatExpiry(expiry)).toBe(want);
});
