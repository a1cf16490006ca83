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

/**
 * Nobody comes back from the browser, unless `storedAs` names the account that was connected. The listing says that the
 * usual account has a token, good or not.
 */
async function waitFor(
  watch: Partial<PendingAuthWatch>,
  { isTokenValid, storedAs }: { isTokenValid: boolean; storedAs?: string },
) {
  const clock = createManualClock();
  const ends: AuthCompletion[] = [];
  const watches = createAuthWatches({
    registry: {
      resolveDisplayServer: async () => signedInRow,
      settleSignedInServer: () => null,
      reload: async () => ({ servers: [] }),
    },
    validateTokens: async ([asked]) => [{ ...asked, hasValidToken: isTokenValid } as never],
    onSettled: (end) => void ends.push(end),
    onEnded() {},
    report() {},
    texts: englishTexts,
    clock,
  });
  watches.begin({
    serverId: '7',
    rowAddress: 'ledger',
    accountKey: 'default',
    serverName: 'Ledger',
    serverUrl: 'https://ledger.example/mcp',
    validateByIdentifier: false,
    wasListedSignedIn: hasAccountToken(signedInRow, watch.accountKey ?? 'default'),
    completesOnCallbackOnly: false,
    oauthStateId: 'state',
    requestingAgentId: null,
    rowScope: {},
    lifetimeMs: 60_000,
    ...watch,
  });
  if (storedAs) await watches.finish('state', { accountKey: storedAs });
  await clock.advance(30_000);
  const early = ends.length;
  await clock.advance(60_000);
  return { early, ends };
}

const gaveUp = [
  expect.objectContaining({ outcome: 'cancelled', failureDetail: expect.stringContaining('expired') }),
];

test.each([
  ['a token that has landed ends it', {}, true, 1, [expect.not.objectContaining({ outcome: 'cancelled' })]],
  ['an expired token that is still listed doesn’t', {}, false, 0, gaveUp],
  ['nor does that of another account', { accountKey: 'shop' }, false, 0, gaveUp],
  ['nor an old one that still holds', { completesOnCallbackOnly: true }, true, 0, gaveUp],
])('somebody signs in elsewhere, or never: %s', async (_, watch, isTokenValid, early, ends) => {
  expect(await waitFor(watch, { isTokenValid })).toEqual({ early, ends });
});

test('whoever comes back as another account hasn’t connected the one that was asked for', async () => {
  const asked = { accountKey: 'shop', completesOnCallbackOnly: true };
  expect(await waitFor(asked, { isTokenValid: true, storedAs: 'default' })).toEqual({
    early: 0,
    ends: gaveUp,
  });
  expect(await waitFor(asked, { isTokenValid: true, storedAs: 'shop' })).toMatchObject({ early: 1 });
});
