import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ConnectorOAuthHandoff, type HandoffRequest } from './signInHandoff.ts';

const MINUTE = 60_000;
const connector = { serverIdentifier: 'mail', accountKey: 'default' };

function open(change: Partial<HandoffRequest> = {}) {
  const clock = createManualClock();
  const openUrl = vi.fn(async (_page: { url: string }) => {});
  const handoff = new ConnectorOAuthHandoff({ openUrl, clock });
  const request = {
    connector,
    displayName: 'Mail',
    authorizationUrl: 'https://id.example',
    authorizationUrlLifetimeMs: 10 * MINUTE,
    ...change,
  };
  handoff.begin(request);
  const entry = () => handoff.snapshot.get().get('mail\ndefault');
  return { clock, openUrl, handoff, request, entry };
}

test.each([
  ['an everyday one', {}, [[2, 'timedOut']]],
  [
    'a long one',
    { waitsLong: true },
    [
      [2, 'still waiting'],
      [10, 'timedOut'],
    ],
  ],
  ['one that ends early', { authorizationUrlLifetimeMs: MINUTE }, [[1, 'timedOut']]],
] as const)('how long a sign-in is waited for: %s', async (_, change, course) => {
  const { clock, entry } = open(change);
  let atMinute = 0;
  for (const [minute, expected] of course) {
    await clock.advance((minute - atMinute) * MINUTE - 1);
    expect(entry()?.status).toBe('waiting');
    await clock.advance(1);
    expect(entry()?.stillSigningIn ? 'still waiting' : entry()?.status).toBe(expected);
    atMinute = minute;
  }
});

test('a failure that comes after the timeout shows when the user is back', async () => {
  const { clock, handoff, entry } = open();
  await clock.advance(2 * MINUTE);
  handoff.markFailed([{ ...connector, failureDetail: 'No' }]);
  expect(entry()?.status).toBe('timedOut');
  handoff.noteWindowFocus([], true);
  expect(entry()).toMatchObject({ status: 'failed', failureDetail: 'No' });
});

test('the same sign-in page opens again for as long as it is valid', async () => {
  const { clock, handoff, openUrl } = open({ authorizationUrlLifetimeMs: MINUTE });
  const startOver = vi.fn<() => void>();
  handoff.reopen(connector, startOver);
  expect(openUrl).toHaveBeenCalledTimes(2);
  await clock.advance(MINUTE);
  handoff.reopen(connector, startOver);
  expect(startOver).toHaveBeenCalledOnce();
  // Some services' pages open only once, also after a restart.
  const authorizationUrl = 'https://id.example/?request_uri=urn:1';
  const kept = { key: 'notes\ndefault', displayName: 'Notes', authorizationUrl };
  handoff.takeUp({ ...kept, urlExpiresAtMs: clock.now() + MINUTE }, { isPending: true });
  handoff.reopen({ serverIdentifier: 'notes' }, startOver);
  expect(startOver).toHaveBeenCalledTimes(2);
  expect(openUrl).toHaveBeenCalledTimes(2);
});

test('a list that refused the connector before says nothing about the new sign-in', () => {
  const { handoff, request, entry } = open();
  const refusal = [{ ...connector, failureDetail: 'Blocked' }];
  handoff.noteListedRefusals(refusal);
  expect(entry()?.status).toBe('failed');
  handoff.begin(request);
  handoff.noteListedRefusals(refusal);
  expect(entry()?.status).toBe('waiting');
  handoff.noteListedRefusals([]);
  handoff.noteListedRefusals(refusal);
  expect(entry()?.status).toBe('failed');
});

test('a sign-in to a server that stayed connected ends only once the user is back', () => {
  const { handoff, entry } = open({ rowStaysConnected: true, settlesOnReturn: true });
  handoff.clearResolved([connector], { isConnected: true });
  expect(entry()?.status).toBe('waiting');
  handoff.noteWindowFocus([connector], true);
  expect(entry()).toBeUndefined();
});

test('a sign-in page that doesn’t open is reported, and consent is asked for only once', async () => {
  const { clock, handoff, request, openUrl, entry } = open();
  openUrl.mockRejectedValueOnce(new Error('no browser'));
  handoff.begin(request);
  await clock.advance(0);
  expect(entry()?.status).toBe('openFailed');
  const confirm = vi.fn(async () => true);
  expect(await handoff.beginWithConsent(request, confirm)).toBe('opened');
  expect(confirm).not.toHaveBeenCalled();
  await handoff.beginWithConsent({ ...request, agreedForBot: 'wren' }, confirm);
  expect(confirm).toHaveBeenCalledOnce();
  // The account leaves while the question stands.
  const answer = Promise.withResolvers<boolean>();
  const asked = handoff.beginWithConsent(request, () => answer.promise);
  handoff.reset();
  answer.resolve(true);
  expect(await asked).toBe('declined');
  expect(entry()).toBeUndefined();
});
