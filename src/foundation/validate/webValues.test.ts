import { expect, test } from 'vitest';
import { parseRetryAfterHeaderMs } from './retryAfter.ts';
import { isTimeZone } from './timeZone.ts';
import { isHttpExternalUrl, isLoopbackHostname } from './webUrl.ts';

test.each([
  ['http://localhost:80/', true],
  ['http://app.localhost', true],
  ['http://0x7f.1', true],
  ['http://[::1]:3000', true],
  ['http://127.0.0.1.example.com', false],
  ['http://localhost.example.com', false],
  ['http://128.0.0.1', false],
])('%s leads to this computer: %s', (url, isLoopback) => {
  expect(isLoopbackHostname(new URL(url).hostname)).toBe(isLoopback);
});

test.each([
  ['HTTPS://example.com', true],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
  ['example.com', false],
])('%s may be opened outside the app: %s', (url, mayOpen) => {
  expect(isHttpExternalUrl(url)).toBe(mayOpen);
});

const now = Date.parse('2026-03-01T00:00:00Z');
test.each([
  ['120', 120_000],
  ['Sun, 01 Mar 2026 00:00:30 GMT', 30_000],
  ['Sat, 28 Feb 2026 00:00:00 GMT', 0],
  ['1.5', undefined],
  ['soon', undefined],
  [null, undefined],
])('"Retry-After: %s" asks for %s ms', (header, waitMs) => {
  expect(parseRetryAfterHeaderMs(header, now)).toBe(waitMs);
});

test.each([
  ['Europe/Lisbon', true],
  ['UTC', true],
  ['+01:00', false],
  ['Europe/Nowhere', false],
  ['', false],
])('"%s" is a time zone: %s', (text, isZone) => {
  expect(isTimeZone(text)).toBe(isZone);
});
