import { expect, test } from 'vitest';
import { typedDateOf } from './typedDate.ts';

test.each([
  ['de', '1.12.1990', '1990-12-01'],
  ['de', '03.04.90', '1990-04-03'],
  ['de', '3.4.27', '2027-04-03'],
  ['de', '31.2.1990', null],
  ['de', '31.13.1990', undefined],
  ['de', '1990-12-01', '1990-12-01'],
  ['de', '3.4.', undefined],
  ['en-US', '3/4/1990', '1990-03-04'],
  ['en-GB', '3/4/1990', '1990-04-03'],
  ['sv', '90-4-3', '1990-04-03'],
  ['ar-EG', '٣/٤/١٩٩٠', '1990-04-03'],
  ['ar-SA', '3/4/1990', '1990-04-03'],
  ['th', '3/4/1990', '1990-04-03'],
])('in %s, "%s" is %s', (language, typed, expected) => {
  expect(typedDateOf(typed, language)).toBe(expected);
});
