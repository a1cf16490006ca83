import { expect, test } from 'vitest';
import { isRelyingPartyOf } from './securityKeyWindow.ts';

test.each([
  ['https://login.example.com', 'login.example.com', true],
  ['https://login.example.com', 'example.com', true],
  ['http://localhost:3000', 'localhost', true],
  ['https://notexample.com', 'example.com', false],
  ['https://example.com', 'login.example.com', false],
  ['https://example.co.uk', 'co.uk', false],
  ['https://eve.github.io', 'github.io', false],
  ['http://example.com', 'example.com', false],
  ['https://bank.com@example.com', 'example.com', false],
])('%s may speak for %s: %s', (origin, rpId, may) => {
  expect(isRelyingPartyOf(origin, rpId)).toBe(may);
});
