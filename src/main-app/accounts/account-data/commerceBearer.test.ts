import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { QuavCommerceBearerRefusalReason as Reason } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { mintQuavCommerceBearer } from './commerceBearer.ts';
import { scriptedBackend } from './testing/scriptedBackend.ts';

const edgeBaseUrl = 'https://billing.example.test';
const credential = { token: 'pass', edgeBaseUrl: `${edgeBaseUrl}/v1`, expiresInSeconds: 60n };
const answer = (changes = {}) =>
  ({ result: { case: 'credential', value: { ...credential, ...changes } } }) as const;
const mint = (reply: () => object, edge: string | null = edgeBaseUrl, teamId?: number) =>
  mintQuavCommerceBearer(scriptedBackend({ getQuavCommerceBearerToken: reply }, { teamId }), {
    edgeBaseUrl: edge,
    clock: createManualClock(),
  });

test('a pass says whose wallet it opens', async () => {
  const accountScope = accountScopeOfPrincipal({ principal: 'ada' });
  const expiresAtMs = createManualClock().now() + 60_000;
  const pass = { token: 'pass', edgeBaseUrl, expiresAtMs, accountScope };
  expect(await mint(answer)).toEqual({ ok: true, credential: { ...pass, wallet: { kind: 'personal' } } });
  expect(await mint(answer, edgeBaseUrl, 7)).toEqual({
    ok: true,
    credential: { ...pass, wallet: { kind: 'team', teamId: 7 } },
  });
});

const refusal = (reason: Reason, message = '') => ({
  result: { case: 'refusal', value: { reason, message } },
});
const fail = (code: Code) => () => {
  throw new ConnectError('no', code);
};
test.each([
  [() => answer({ expiresInSeconds: 0n }), 'failed', 'credential_incomplete'],
  [() => answer({ edgeBaseUrl: 'https://elsewhere.test' }), 'not-configured', 'edge_origin_not_dialable'],
  [() => refusal(Reason.NOT_LINKED, ' Link it first. '), 'not-linked', 'Link it first.'],
  [() => refusal(99 as Reason), 'unavailable', null],
  [() => ({}), 'failed', 'empty_mint_reply'],
  [fail(Code.ResourceExhausted), 'rate-limited', 'ResourceExhausted'],
  [fail(Code.Internal), 'failed', 'Internal'],
])('a refused pass tells the reason $2', async (reply, refused, detail) => {
  expect(await mint(reply)).toEqual({ ok: false, refusal: refused, detail });
});
