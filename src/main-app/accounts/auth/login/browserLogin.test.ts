import { createHash } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { type BrowserLoginOptions, createBrowserLogin } from './browserLogin.ts';
import type { PollGiveUp } from './loginPoll.ts';
import { type LoginResult, parseLoginResult } from './loginResult.ts';

const done = { status: 200, body: { accessToken: 'access', refreshToken: 'refresh', selectedTeamId: 7 } };

/** Answers each poll with the next of these, and repeats the last. */
function open(answers: (number | { status: number; body: unknown })[], options: object = {}) {
  const clock = createManualClock();
  const fetch = vi.fn(async (_url: URL, _init: RequestInit) => {
    const answer = (answers.length > 1 ? answers.shift() : answers[0]) ?? 404;
    const { status, body } = typeof answer === 'number' ? { status: answer, body: {} } : answer;
    if (status === 0) throw new TypeError('fetch failed');
    return new Response(JSON.stringify(body), { status });
  });
  const giveUps: PollGiveUp[] = [];
  const login = createBrowserLogin<LoginResult>({
    apiUrl: 'https://api.example.test',
    websiteUrl: 'https://www.example.test/start',
    fetch: fetch as unknown as BrowserLoginOptions<LoginResult>['fetch'],
    clock,
    signInHeaders: async () => ({ 'x-policy': 'v1' }),
    parseResult: parseLoginResult,
    onPollGiveUp: (giveUp) => void giveUps.push(giveUp),
    ...options,
  });
  return { clock, fetch, giveUps, login };
}

test('each login has a page address and a secret of its own', () => {
  const { login } = open([]);
  const started = [login.startLogin(), login.startLogin()];
  const [first, second] = started.map(({ loginUrl }) => new URL(loginUrl));
  expect(first?.origin + (first?.pathname ?? '')).toBe('https://www.example.test/loginDeepControl');
  expect([...(first?.searchParams.keys() ?? [])]).toEqual(['challenge', 'uuid', 'mode', 'redirectTarget']);
  for (const { loginUrl, metadata } of started)
    expect(new URL(loginUrl).searchParams.get('challenge')).toBe(
      createHash('sha256').update(metadata.verifier).digest('base64url'),
    );
  expect(first?.searchParams.get('uuid')).not.toBe(second?.searchParams.get('uuid'));
});

test.each([
  ['waits through some failures', [404, 502, 404, 0, 502, done], undefined, 6],
  ['gives up after three failures in a row', [404, 502, 0, 502], 'three_non_404', 4],
  ['gives up on an answer that makes no sense', [{ status: 200, body: { accessToken: 'x' } }], 'bad_200', 1],
  ['ends with nobody at the page', [404], 'other', 150],
])('the poll %s', async (_name, answers, reason, attempts) => {
  const { clock, fetch, giveUps, login } = open([...answers]);
  const result = login.waitForResult({ uuid: 'u', verifier: 'v' }, new AbortController().signal);
  await clock.advance(24 * 60_000);
  expect(await result).toEqual(
    reason === undefined
      ? {
          kind: 'mivren',
          credentials: {
            pair: { accessToken: 'access', refreshToken: 'refresh' },
            selectedTeam: { teamId: 7 },
          },
        }
      : undefined,
  );
  expect(giveUps.map((giveUp) => giveUp.reason)).toEqual(reason === undefined ? [] : [reason]);
  expect(fetch).toHaveBeenCalledTimes(attempts);
  expect(fetch.mock.calls[0]?.[1]).toMatchObject({
    body: '{"uuid":"u","verifier":"v"}',
    headers: { 'x-policy': 'v1' },
  });
});

test('a poll that is called off ends at once', async () => {
  const { giveUps, login, clock } = open([404]);
  const calledOff = new AbortController();
  const result = login.waitForResult({ uuid: 'u', verifier: 'v' }, calledOff.signal);
  await clock.advance(0);
  calledOff.abort();
  expect(await result).toBeUndefined();
  expect(giveUps).toMatchObject([{ reason: 'other', lastHttpStatus: 404, pollAttemptCount: 1 }]);
});

test.each([
  [done, { accessToken: 'access', refreshToken: 'refresh' }],
  [{ status: 200, body: 'no credentials' }, undefined],
  [403, undefined],
  [{ status: 403, body: { error: 'sign_in_policy_violation' } }, 'SignInPolicyViolationError'],
  [503, 'AuthNetworkError'],
  [0, 'AuthNetworkError'],
])('an API key that is answered with %j gives %j', async (answer, expected) => {
  const { login } = open([answer], { proxy: 'http://ada:secret@proxy.test:8080' });
  const result = await login.loginWithApiKey('key').catch((error: Error) => error);
  if (typeof expected !== 'string') return expect(result).toEqual(expected);
  expect(result).toMatchObject({ name: expected });
  if (expected === 'AuthNetworkError')
    expect(result).toMatchObject({ message: expect.stringContaining('(http://proxy.test:8080)') });
});
