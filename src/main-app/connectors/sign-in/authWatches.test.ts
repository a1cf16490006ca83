import { expect, test } from 'vitest';
import type { AuthCompletion } from '../../../contracts/host/connectors.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import { type PendingAuthWatch, createAuthWatches, hasAccountToken } from './authWatches.ts';

const signedInRow: McpDisplayServer = {
  id: '7',
  name: 'Ledger',
  serverIdentifier: 'ledger',
  isTeamServer: false,
  disabledByTeamAdminPolicy: false,
  hasDefaultSlotToken: true,
};

/** The listing says that the default account has a token, valid or not. Null means that it can't be checked. */
function watchesWith({ isTokenValid }: { isTokenValid: boolean | null }) {
  const clock = createManualClock();
  const ends: AuthCompletion[] = [];
  const watches = createAuthWatches({
    registry: {
      resolveDisplayServer: async () => signedInRow,
      settleSignedInServer: () => null,
      reload: async () => ({ servers: [] }),
    },
    async validateTokens([asked]) {
      if (isTokenValid === null) throw new Error('The check is down');
      return [{ ...asked, hasValidToken: isTokenValid } as never];
    },
    onSettled: (end) => void ends.push(end),
    onEnded() {},
    report() {},
    texts: englishTexts,
    clock,
  });
  const begin = (watch: Partial<PendingAuthWatch>) =>
    watches.begin({
      serverId: '7',
      rowAddress: 'ledger',
      accountKey: 'default',
      serverName: 'Ledger',
      serverUrl: 'https://ledger.example/mcp',
      validateByIdentifier: false,
      wasListedSignedIn: hasAccountToken(signedInRow, watch.accountKey ?? 'default'),
      completesOnCallbackOnly: false,
      suppressFirstPoll: false,
      oauthStateId: 'state',
      requestingAgentId: null,
      rowScope: {},
      lifetimeMs: 60_000,
      ...watch,
    });
  return { clock, ends, watches, begin };
}

/** Nobody comes back from the browser, unless `storedAs` names the account that was connected. */
async function waitFor(
  watch: Partial<PendingAuthWatch>,
  { isTokenValid, storedAs }: { isTokenValid: boolean | null; storedAs?: string },
) {
  const { clock, ends, watches, begin } = watchesWith({ isTokenValid });
  begin(watch);
  if (storedAs) await watches.finish({ stateId: 'state', accountKey: storedAs });
  await clock.advance(30_000);
  const early = ends.length;
  await clock.advance(60_000);
  return { early, ends };
}

const gaveUp = [
  expect.objectContaining({ outcome: 'cancelled', failureDetail: expect.stringContaining('expired') }),
];

test.each([
  ['ends with a valid token', {}, true, 1, [expect.not.objectContaining({ outcome: 'cancelled' })]],
  [
    'ends with a newly listed token, while none can be checked',
    { wasListedSignedIn: false },
    null,
    1,
    [expect.not.objectContaining({ outcome: 'cancelled' })],
  ],
  ['goes on with an expired token that is still listed', {}, false, 0, gaveUp],
  ['goes on with another account’s token', { accountKey: 'shop' }, false, 0, gaveUp],
  ['goes on with an old token that still holds', { completesOnCallbackOnly: true }, true, 0, gaveUp],
])('a wait for a sign-in elsewhere %s', async (_, watch, isTokenValid, early, ends) => {
  expect(await waitFor(watch, { isTokenValid })).toEqual({ early, ends });
});

test('signing in to another account doesn’t connect the one that was asked for', async () => {
  const asked = { accountKey: 'shop', completesOnCallbackOnly: true };
  expect(await waitFor(asked, { isTokenValid: true, storedAs: 'default' })).toEqual({
    early: 0,
    ends: gaveUp,
  });
  expect(await waitFor(asked, { isTokenValid: true, storedAs: 'shop' })).toMatchObject({ early: 1 });
});

test('a new sign-in isn’t taken for finished because of the old token', async () => {
  const { clock, ends, begin } = watchesWith({ isTokenValid: true });
  begin({ suppressFirstPoll: true });
  await clock.advance(3000);
  expect(ends).toEqual([]);
  await clock.advance(3000);
  expect(ends).toHaveLength(1);
});

test.each([
  ['its state', { stateId: 'second' }, ['8']],
  ['the state of a page that was opened before', { stateId: 'first' }, ['8']],
  ['the name alone', { serverName: 'Ledger' }, ['8']],
  ['a name that two have', { serverName: 'Notes' }, []],
  ['the state of one and the name of another', { stateId: 'second', serverName: 'Notes' }, []],
  ['nothing', {}, []],
])('by %s, a browser’s return ends the sign-ins $2', async (_, callback, ended) => {
  const { ends, watches, begin } = watchesWith({ isTokenValid: false });
  begin({ serverId: '8', oauthStateId: 'first' });
  begin({ serverId: '8', oauthStateId: 'second' });
  for (const serverId of ['9', '10']) begin({ serverId, oauthStateId: serverId, serverName: 'Notes' });
  await watches.finish(callback);
  expect(ends.map(({ serverId }) => serverId)).toEqual(ended);
});
