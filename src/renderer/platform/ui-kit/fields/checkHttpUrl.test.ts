import { expect, test } from 'vitest';
import { checkHttpUrl } from './checkHttpUrl.ts';

test.each([
  [undefined, 'empty'],
  ['  ', 'empty'],
  ['example.com', 'malformed'],
  ['https://', 'malformed'],
  ['ftp://example.com', 'not_http'],
  ['javascript:alert(1)', 'not_http'],
  ['http://example.com', 'insecure'],
  ['http://localhost.example.com', 'insecure'],
  ['http://localhost:3000', 'http://localhost:3000/'],
  ['http://[::1]/a', 'http://[::1]/a'],
  [' HTTPS://Example.com:443 ', 'https://example.com/'],
])('the address %o is %s', (text, wanted) => {
  const result = checkHttpUrl(text);
  expect(result.ok ? result.url : result.reason).toBe(wanted);
});
