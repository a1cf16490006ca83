import { expect, test } from 'vitest';
import { sanitizeLogTail } from './sanitizeLogTail.ts';

const key = (length: number) =>
  `-----BEGIN RSA PRIVATE KEY-----\n${'Secretkeymaterial0123456789\n'.repeat(length)}-----END RSA PRIVATE KEY-----`;

test.each([
  ['moved /Users/ada/Library/x', 'moved ~/Library/x', 1],
  ['in /Applications/Orvo Bot.app/Contents/MacOS', 'in <app>/MacOS', 1],
  ['of /Users/grace/file', 'of ~/file', 1],
  ['GET https://ada:pw@host.test/a?token=abc end', 'GET https://<redacted>@host.test/a?<redacted> end', 2],
  ['Authorization: Bearer abcdefghijkl', 'Authorization: <redacted>', 1],
  ['password = "two words", next', 'password = <redacted>, next', 1],
  ['sent eyJhbGciOi.eyJzdWIi.c2ln', 'sent <redacted>', 1],
  [`before\n${key(3)}\nafter`, 'before\n<redacted>\nafter', 1],
  [`cut\n${key(3)}\nafter`.slice(60), '<redacted>\nafter', 1],
  ['nothing to hide', 'nothing to hide', 0],
])('the log line %j is reported as %j', async (line, expected, redactionCount) => {
  const paths = [{ path: '/Applications/Orvo Bot.app/Contents', by: '<app>' }];
  const sanitized = await sanitizeLogTail(Buffer.from(line), { home: '/Users/ada', paths });
  expect(sanitized).toMatchObject({ sanitizedText: expected, redactionCount });
});

test('a key that is longer than one step of the work is redacted as a whole', async () => {
  const text = `${'line\n'.repeat(10_000)}${key(10_000)}\nend`;
  const { sanitizedText, redactionCount } = await sanitizeLogTail(Buffer.from(text), { home: '', paths: [] });
  expect(sanitizedText.slice(50_000)).toBe('<redacted>\nend');
  expect(redactionCount).toBe(1);
});
