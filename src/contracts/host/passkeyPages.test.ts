import { expect, test } from 'vitest';
import {
  isPasskeyPagePath,
  isPasskeyPageUrl,
  PasskeyCeremonyPathError,
  passkeyCeremonyUrl,
  redactFragments,
} from './passkeyPages.ts';

test.each([
  '/orvo-bot/passkey/',
  '/orvo-bot/passkey//enroll',
  '/orvo-bot/passkey/../admin',
  '/orvo-bot/passkey/%2e%2e/admin',
  '/orvo-bot/passkey/..\\admin',
  '/orvo-bot/passkey/enroll?next=/admin',
  '//other.test/orvo-bot/passkey/enroll',
  'https://other.test/orvo-bot/passkey/enroll',
])('%s is not the path of a passkey page', (path) => {
  expect(isPasskeyPagePath(path)).toBe(false);
  expect(() => passkeyCeremonyUrl('https://site.test', { path, token: 't' })).toThrow(
    PasskeyCeremonyPathError,
  );
});

test('a passkey ceremony’s token is in the fragment of its address, which logs leave out', () => {
  const ceremony = { path: '/orvo-bot/passkey/enroll', token: 'a&b', challengeId: 'c d' };
  const url = passkeyCeremonyUrl('https://site.test/home', ceremony);

  expect(url).toBe('https://site.test/orvo-bot/passkey/enroll#token=a%26b&challenge_id=c%20d');
  const websites = ['https://site.test/home', 'http://site.test', 'https://site.test:8443', 'site.test'];
  expect(websites.filter((website) => isPasskeyPageUrl(url, website))).toEqual(['https://site.test/home']);
  expect(redactFragments(`failed to load "${url}" (${url})`)).not.toMatch(/token|challenge/);
});
