import { expect, test } from 'vitest';
import { isEmailAddress } from './emailAddress.ts';

test.each([
  ['a.b+c@example.com', true],
  ['用户@例え.テスト', true],
  ['a@உதாரணம்.இந்தியா', true],
  ['a@xn--fsq.xn--0zwm56d', true],
  ['a@localhost', false],
  ['a@example.c', false],
  ['a@example.c0m', false],
  ['a@-example.com', false],
  ['a@example..com', false],
  ['a@b@example.com', false],
  ['a b@example.com', false],
  ['a\u202eb@example.com', false],
  [`${'a'.repeat(243)}@example.com`, false],
])('%s is an email address: %s', (text, expected) => {
  expect(isEmailAddress(text)).toBe(expected);
});
