import { expect, test } from 'vitest';
import { caretAfterDigits, groupedCardNumber, maskedCardNumber, typedExpiry } from './cardText.ts';

test.each([
  ['2', '', '02/'],
  ['12', '1', '12/'],
  ['123', '12', '12/3'],
  ['13', '1', '01/3'],
  ['12/2027', '', '12/27'],
  ['12/202', '12/20', '12/202'],
  ['12/2028', '12/202', '12/28'],
  ['0427', '', '04/27'],
  ['०४/२७', '', '04/27'],
  ['１２／２８', '', '12/28'],
  ['2028-12', '', '12/28'],
  ['02', '02/', '02'],
  ['1/', '1', '01/'],
  ['/27', '1/27', '/27'],
  ['', '0', ''],
])('typing "%s" after "%s" gives "%s"', (text, previous, shown) => {
  expect(typedExpiry(text, previous)).toBe(shown);
});

test.each([
  ['4000056655665556', '4000 0566 5566 5556', '•••• •••• •••• 5556'],
  ['378282246310005', '3782 822463 10005', '•••• •••••• •0005'],
  ['40000', '4000 0', '•000 0'],
  ['4000', '4000', '4000'],
  ['', '', ''],
])('the card number %s is grouped, and masked except for its last digits', (digits, grouped, masked) => {
  expect([groupedCardNumber(digits), maskedCardNumber(digits)]).toEqual([grouped, masked]);
});

test('after a digit is inserted, the caret stands right behind it', () => {
  expect([0, 4, 5].map((count) => caretAfterDigits('4000 0566', count))).toEqual([0, 4, 6]);
});
