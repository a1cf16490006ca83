import { UnsecuredJWT } from 'jose';
import { expect, test } from 'vitest';
import {
  accountScopeOfPrincipal,
  accountScopeOfToken,
  getAccessTokenExpiryMs,
  shouldRefreshAccessToken,
  tokenSubjectScope,
} from './accountScope.ts';

const expiresAt = 1_800_000_000;
const tokenOf = (claims: object) => new UnsecuredJWT({ ...claims }).encode();
const ada = tokenOf({ sub: 'user|ada', exp: expiresAt });

test('every token of an account has the scope of its principal', () => {
  const scope = accountScopeOfPrincipal({ principal: 'user|ada' });

  expect(scope).toMatch(/^[0-9a-f]{32}$/);
  expect(accountScopeOfToken({ accessToken: ada })).toBe(scope);
  expect(accountScopeOfToken({ accessToken: tokenOf({ sub: 'user|ada', iat: 7 }) })).toBe(scope);
  expect(accountScopeOfToken({ accessToken: tokenOf({ sub: 'user|bo' }) })).not.toBe(scope);
});

test('a token without a subject has an account scope of its own', () => {
  expect(tokenSubjectScope(undefined)).toBeUndefined();
  expect(tokenSubjectScope('opaque')).toBeUndefined();
  expect(accountScopeOfToken({ accessToken: 'one' })).not.toBe(accountScopeOfToken({ accessToken: 'two' }));
});

test('a token is refreshed shortly before it expires', () => {
  const expiryMs = expiresAt * 1000;
  expect(getAccessTokenExpiryMs(ada)).toBe(expiryMs);
  expect(getAccessTokenExpiryMs('opaque')).toBeNull();
  expect(shouldRefreshAccessToken(ada, expiryMs - 600_000)).toBe(false);
  expect(shouldRefreshAccessToken(ada, expiryMs - 5_000)).toBe(true);
  expect(shouldRefreshAccessToken('opaque', expiryMs)).toBe(false);
});
