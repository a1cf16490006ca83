import { create } from '@bufbuild/protobuf';
import { expect, test, vi } from 'vitest';
import {
  CredentialLifecycleState as Lifecycle,
  CredentialTargetRuleKind as RuleKind,
  OnePasswordBrokerConnectionState as BrokerState,
  OnePasswordConnectionKind as ConnectionKind,
  OnePasswordStateSchema,
} from '../../../proto/duzaziru/v1/one_password_pb.js';
import { createFocusSync } from './focusSync.ts';
import { parseOAuthCallback } from './oauthCallback.ts';
import { credentialsStateOf, credentialTargetMatches } from './records.ts';

test('returning to the app during a sync starts one more sync after it, however often it happens', async () => {
  let end = () => {};
  const sync = vi.fn(() => new Promise<void>((resolve) => (end = resolve)));
  let isSignedIn = false;
  const focus = createFocusSync({ isSignedIn: () => isSignedIn, sync, onSynced() {}, reportFailure() {} });
  focus.noteWindowFocused(true);
  expect(sync).not.toHaveBeenCalled();
  isSignedIn = true;
  focus.noteAuthChanged();
  for (const isFocused of [false, true, false, true]) focus.noteWindowFocused(isFocused);
  expect(sync).toHaveBeenCalledTimes(1);
  end();
  await vi.waitFor(() => expect(sync).toHaveBeenCalledTimes(2));
});

const redirectUri = 'https://app.example/back';
test.each([
  [
    'https://app.example/back/?state=s&code=c#integration_key=k',
    { state: 's', code: 'c', integrationKey: 'k' },
  ],
  [
    `https://app.example/back?state=s&error=e&error_description=${'d'.repeat(513)}`,
    { state: 's', error: 'e' },
  ],
  [`https://app.example/back?state=${'s'.repeat(257)}&code=c`, null],
  ['https://app.example/back/other?state=s', null],
  ['https://other.example/back?state=s', null],
])('reads an OAuth callback within its limits: %s', (url, callback) => {
  const empty = { code: null, error: null, integrationKey: null };
  expect(parseOAuthCallback({ url, redirectUri })).toEqual(callback && { ...empty, ...callback });
});

test.each([
  [{ scheme: 'https', host: 'a.example', port: 443 }, true],
  [{ scheme: 'ftp', host: 'a.example', port: 21 }, false],
  [{ scheme: 'https', host: '', port: 443 }, false],
  [{ scheme: 'https', host: 'a.example', port: 65_536 }, false],
  [{ kind: RuleKind.REGISTRABLE_DOMAIN, registrableDomain: 'a.example' }, true],
  [{ kind: RuleKind.UNSPECIFIED, registrableDomain: 'a.example' }, false],
])('an incomplete rule matches no site: %o', (rule, isKept) => {
  const empty = { kind: RuleKind.EXACT_HOST_PORT, scheme: '', host: '', port: 0, registrableDomain: '' };
  expect(credentialTargetMatches({ ...empty, ...rule }) !== undefined).toBe(isKept);
});

test.each([
  [BrokerState.CONNECTED, Lifecycle.UNSPECIFIED, false],
  [BrokerState.CONNECTED, Lifecycle.EXPIRED, true],
  [BrokerState.CONNECTED, Lifecycle.PROVIDER_REJECTED, true],
  [BrokerState.RECONNECT_REQUIRED, Lifecycle.ACTIVE, true],
])(
  'in state %s and lifecycle %s, a connection needs a new authorization: %s',
  (brokerState, lifecycleState, expected) => {
    const connection = { connectionKind: ConnectionKind.OAUTH_BROKER, brokerState, lifecycleState };
    const { connections } = credentialsStateOf(create(OnePasswordStateSchema, { connections: [connection] }));
    expect(connections.map(({ needsReconnect }) => needsReconnect)).toEqual([expected]);
  },
);
