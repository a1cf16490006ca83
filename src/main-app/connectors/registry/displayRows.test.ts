import { expect, test } from 'vitest';
import { unlistedServerStatus } from './displayRows.ts';
import type { McpDisplayServer } from './displayServer.ts';

const account = (hasToken: boolean) => ({ accounts: [{ accountKey: 'work', hasToken }] });

test.each<[Partial<McpDisplayServer>, string]>([
  [{}, 'needsGrant'],
  [{ hasDefaultSlotToken: false }, 'needsAuth'],
  [{ hasDefaultSlotToken: false, hasStaticCredentialHeaders: true }, 'needsGrant'],
  [{ hasDefaultSlotToken: false, ...account(true) }, 'needsGrant'],
  [{ hasDefaultSlotToken: true, ...account(false) }, 'needsAuth'],
])(
  'a server that the user hasn’t allowed yet asks for a sign-in only where one is missing: %j',
  (held, status) => {
    const row = { id: '7', name: 'Ledger', serverIdentifier: 'ledger', isTeamServer: true } as const;
    const unlisted = { ...row, disabledByTeamAdminPolicy: false, needsGrant: true, ...held } as const;
    expect(unlistedServerStatus(unlisted).status).toBe(status);
  },
);
