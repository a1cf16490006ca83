import { expect, test } from 'vitest';
import { createDevSessionTokenUrl } from './devSession.ts';

test('only a developer’s own backend is asked for a session without a sign-in', () => {
  const tokenUrl = (backend: string, email: string) => createDevSessionTokenUrl(backend, { email }).href;
  expect(tokenUrl('http://localhost:80/api', '  ')).toBe('http://localhost/auth/mivren_dev_session_token');
  expect(tokenUrl('http://localhost:81', ' a@b.c ')).toContain('?email=a%40b.c');
  expect(() => tokenUrl('https://api.example:444/x', '')).toThrow('non-dev backend https://api.example:444');
  expect(() => tokenUrl('nowhere', '')).toThrow('invalid backend URL');
});
