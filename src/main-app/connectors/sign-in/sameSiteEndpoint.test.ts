import { expect, test } from 'vitest';
import { isSameSiteOAuthEndpoint } from './sameSiteEndpoint.ts';

test.each([
  ['http://auth.tail12.ts.net/login', 'http://notes.tail12.ts.net/mcp', true],
  ['http://auth.tail99.ts.net/login', 'http://notes.tail12.ts.net/mcp', false],
  ['http://nas/login', 'http://10.0.0.4/mcp', true],
  ['http://auth.tail12.ts.net/login', 'http://10.0.0.4/mcp', false],
  ['http://auth.example.com/login', 'http://auth.example.com/mcp', false],
  ['http://localhost/login', 'http://10.0.0.4/mcp', false],
  ['http://ada@nas/login', 'http://nas/mcp', false],
  ['https://nas/login', 'http://nas/mcp', false],
  ['nas', 'http://nas/mcp', false],
])('a sign-in at %s is allowed for %s: %s', (endpoint, server, isAllowed) => {
  expect(isSameSiteOAuthEndpoint(endpoint, server)).toBe(isAllowed);
});
