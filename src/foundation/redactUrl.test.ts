import { expect, test } from 'vitest';
import { redactUrlQuery } from './redactUrl.ts';

test.each([
  [
    'https://me:word@example.com:8443/a%20b?page=2&access_token=x#part',
    'https://example.com:8443/a%20b?page=2',
  ],
  ['https://example.com/?Code=1&sessionId=2', 'https://example.com/'],
  ['https://example.com/?q=a+b&q=%26', 'https://example.com/?q=a%20b&q=%26'],
  ['http://localhost:3000/callback?state=x', 'http://localhost:3000/callback'],
  ['http://example.com/', null],
  ['orvobot://app/v1/open', null],
  ['not an address', null],
])('%s is logged as %s', (url, said) => {
  expect(redactUrlQuery(url)).toBe(said);
});
