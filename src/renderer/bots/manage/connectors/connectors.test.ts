import { expect, test, vi } from 'vitest';
import type { PluginCredential } from '../../../../contracts/host/botContents.ts';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { attachWithInstall, type LoanOutcome } from './attachWithInstall.ts';
import { type CredentialAction, credentialActionsOf } from './credentialActions.ts';

const lentBy = (delegatorIsViewer: boolean, state: 'active' | 'needs_reconnect' = 'active') => ({
  delegatorDisplayName: 'Ines',
  delegatorAvatarUrl: null,
  delegatorIsViewer,
  state,
});

test.each<[Partial<PluginCredential>, CredentialAction[]]>([
  [{ allowedActions: [] }, []],
  [{ allowedActions: ['use_delegated_auth', 'connect_service_account'] }, ['share-my-account']],
  [
    {
      source: 'delegated',
      delegated: lentBy(true, 'needs_reconnect'),
      allowedActions: ['remove_credential', 'replace_delegated_auth', 'use_delegated_auth'],
    },
    ['share-again', 'share-my-account', 'reconnect', 'remove'],
  ],
  [
    {
      source: 'delegated',
      delegated: lentBy(false, 'needs_reconnect'),
      allowedActions: ['replace_delegated_auth', 'connect_service_account'],
    },
    ['share-my-account', 'switch-to-service-account'],
  ],
])('what is offered follows from what the backend allows: %j', (credential, offered) => {
  const given = {
    source: 'per_user',
    delegated: null,
    supportsServiceAccount: false,
    ...credential,
  } as const;
  expect(credentialActionsOf({ credential: given as PluginCredential }, { canOpenPluginPage: true })).toEqual(
    offered,
  );
});

const noLogin: LoanOutcome = { kind: 'refused', refusal: 'no_login' };
const blocked: LoanOutcome = { kind: 'refused', refusal: 'admin_disabled' };

test.each<
  [
    string,
    {
      attach?: LoanOutcome;
      install?: LoanOutcome;
      signIn?: LoanOutcome | Error;
      cancelAt?: number;
      leaves?: true;
    },
    string,
    boolean,
  ]
>([
  ['an account that is there', { attach: { kind: 'lent' } }, 'lent', false],
  ['a refusal that no sign-in helps', { attach: blocked }, 'refused', false],
  ['a plugin without a server', { install: blocked }, 'refused', true],
  ['a sign-in', { signIn: { kind: 'lent' } }, 'lent', false],
  ['a sign-in that breaks', { signIn: new Error('away') }, 'refused', true],
  ['a sign-in whose account has left', { signIn: new Error('away'), leaves: true }, 'refused', false],
  ['giving up before the plugin is added', { cancelAt: 1 }, 'cancelled', false],
  ['giving up right after', { cancelAt: 2 }, 'cancelled', true],
])('whether lending removes the plugin that it added, after %s', async (_, story, ends, removes) => {
  for (const hadInstall of [false, true]) {
    const uninstall = vi.fn(async () => {});
    const account = new AbortController();
    let looks = 0;
    const outcome = await attachWithInstall({
      hasInstall: async () => hadInstall,
      uninstall,
      account: account.signal,
      attach: async () => story.attach ?? noLogin,
      install: async () => story.install ?? { kind: 'installed', servers: [{ id: 'a' } as McpServerSummary] },
      isCancelled: () => ++looks === story.cancelAt,
      async signIn() {
        if (story.leaves) account.abort();
        if (story.signIn instanceof Error) throw story.signIn;
        return story.signIn ?? noLogin;
      },
    });
    expect([outcome.kind, uninstall.mock.calls.length]).toEqual([ends, removes && !hadInstall ? 1 : 0]);
  }
});
