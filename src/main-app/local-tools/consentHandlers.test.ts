import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createApprovalRecorder, macMailSendApprovalTarget } from '../../foundation/local-tools/approvals.ts';
import { type DecisionInput, decideLocalToolUse } from '../../foundation/local-tools/decideUse.ts';
import { localToolConsentPaths } from '../../foundation/local-tools/consentFiles.ts';
import { spendMacMailSendApproval } from '../../foundation/local-tools/spendApproval.ts';
import { openLocalToolStandingGrants } from '../../foundation/local-tools/recipientAndAppGrants.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import { consentHandlers } from './consentHandlers.ts';

// What the host records for a page, read as the daemon reads it.

const ada = accountScopeOfPrincipal({ principal: 'ada' });
const clock = { now: () => 1000 };

function setUp(ceiling?: LocalToolPermission) {
  const folder = mkdtempSync(join(tmpdir(), 'consents-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const paths = localToolConsentPaths(folder);
  const host = consentHandlers({
    approvals: createApprovalRecorder(paths.approvalsPath, clock),
    grants: openLocalToolStandingGrants(paths.standingGrantsPath, () => {}),
    settings: { getActiveAccountScope: () => ada, getLocalToolPermissionCeiling: () => ceiling },
    getMachineId: async () => 'this',
    clock,
  });
  const origin = { ...paths, accountScope: ada, serverAuthoritative: false, nowMs: clock.now() };
  const decide = (input: Partial<DecisionInput>) =>
    decideLocalToolUse({
      ...origin,
      permission: 'ask',
      messagesEnabled: true,
      authorization: 'none',
      terminalsFolder: '/terminals',
      ...input,
    }).kind;
  return { host, origin, decide };
}

const command = { action: 'run-command', target: 'ls' } as const;
const place = { workingDirectory: 'notes', isConfined: true };
const elsewhere = { workingDirectory: '/' };
const approved = { approvalId: 'r1', describes: command };
const texting = (recipient: string) => ({
  describes: { action: 'send-imessage', target: 'x', recipient } as const,
});

test.each<[string, Partial<DecisionInput>, string]>([
  ['the approved command', approved, 'allow'],
  [
    'the approved command’s output',
    {
      ...approved,
      describes: { action: 'read-file', target: '/terminals/1', attachToResourcePath: '/terminals' },
    },
    'allow',
  ],
  ['another command', { ...approved, describes: { ...command, target: 'ls; rm x' } }, 'ask'],
  ['another account’s command', { ...approved, accountScope: 'bob' }, 'ask'],
  [
    'a command that left the folder to the Bot',
    { ...approved, describes: { ...command, ...elsewhere } },
    'allow',
  ],
  ['a command in its folder', { approvalId: 'r2', describes: { ...command, ...place } }, 'allow'],
  [
    'a command in another folder',
    { approvalId: 'r2', describes: { ...command, ...place, ...elsewhere } },
    'ask',
  ],
  [
    'a command that isn’t confined',
    { approvalId: 'r2', describes: { ...command, ...place, isConfined: false } },
    'ask',
  ],
  [
    'a command in another folder on the backend’s word',
    {
      approvalId: 'r2',
      describes: { ...command, ...place, ...elsewhere },
      serverAuthoritative: true,
      authorization: 'approval',
    },
    'ask',
  ],
  [
    'what becomes of the running command, on the backend’s word',
    {
      approvalId: 'r2',
      describes: { action: 'run-command', target: 'that', attachToResourcePath: '/terminals' },
      serverAuthoritative: true,
      authorization: 'approval',
    },
    'allow',
  ],
  ['the command an hour later', { ...approved, nowMs: 3_600_000 }, 'ask'],
  ['the command under a team’s "never"', { ...approved, ceiling: 'never' }, 'refused'],
  ['any command with "always"', { describes: command, permission: 'always' }, 'allow'],
  [
    'a command for which the backend still had "always" when the user said "never"',
    { describes: command, permission: 'never', serverAuthoritative: true, authorization: 'standing' },
    'ask',
  ],
  ['the granted recipient', texting('+1 (555) 0100'), 'allow'],
  ['another recipient, even with "always"', { ...texting('+1999'), permission: 'always' }, 'ask'],
  [
    'another recipient on the backend’s word',
    { ...texting('+1999'), serverAuthoritative: true, authorization: 'standing' },
    'ask',
  ],
  ['the recipient for another account', { ...texting('+15550100'), accountScope: 'bob' }, 'ask'],
  ['the recipient under an approval id', { ...texting('+15550100'), approvalId: 'r9' }, 'ask'],
  ['the recipient with "never"', { ...texting('+15550100'), permission: 'never' }, 'refused'],
  [
    'Messages while it is off',
    { describes: { action: 'read-messages', target: '' }, messagesEnabled: false },
    'refused',
  ],
])('decides on %s', async (_, input, verdict) => {
  const { host, decide } = setUp();
  await host.recordLocalToolApproval({ approvalId: 'r1', ...command });
  await host.recordLocalToolApproval({ approvalId: 'r2', ...command, ...place });
  await host.recordLocalToolStandingGrant({ action: 'send-imessage', recipient: '+15550100' });
  expect(decide(input)).toBe(verdict);
});

test('an approval that was withdrawn or retired allows nothing, and the others stay', async () => {
  const { host, origin, decide } = setUp();
  for (const approvalId of ['r1', 'r2', 'r3']) await host.recordLocalToolApproval({ approvalId, ...command });
  await host.retireLocalToolApproval({ approvalId: 'r1' });
  writeFileSync(origin.retirementsPath, JSON.stringify({ retiredIds: ['r2'] }));
  expect(['r1', 'r2', 'r3'].map((approvalId) => decide({ approvalId, describes: command }))).toEqual([
    'ask',
    'ask',
    'allow',
  ]);
});

test('a page can’t approve a mail or another computer’s actions, or grant what the team forbids', async () => {
  const { host } = setUp('ask');
  await expect(
    host.recordLocalToolApproval({ approvalId: 'r1', ...command, machineId: 'that' }),
  ).rejects.toThrow('target machine');
  await expect(
    host.recordLocalToolApproval({ approvalId: 'r1', action: 'send-mail', target: '' }),
  ).rejects.toThrow('draft card');
  expect(await host.setLocalToolActionGrant({ action: 'use-app', granted: true })).toEqual({ stored: false });
  expect(await host.setLocalToolActionGrant({ action: 'use-app', granted: false })).toEqual({ stored: true });
});

test.each([
  ['a damaged file is replaced', '{', true],
  ['a newer version’s file is kept', '{"version":2}', false],
])('for a grant, %s', async (_, content, stored) => {
  const { host, origin } = setUp();
  writeFileSync(origin.standingGrantsPath, content);
  expect(await host.setLocalToolActionGrant({ action: 'use-app', granted: true })).toEqual({ stored });
  expect(await host.getLocalToolActionGrant({ action: 'use-app' })).toEqual({ granted: stored });
  expect(readFileSync(origin.standingGrantsPath, 'utf8') !== content).toBe(stored);
});

test('an approved mail goes out once, and only as it was shown', async () => {
  const { host, origin } = setUp();
  const input = { from: 'a@x', to: ['b@x'], cc: [], subject: 'Friday', body: 'Come' };
  await host.recordMacMailSendApproval({ approvalId: 'm1', machineId: 'this', input });
  const spend = async (mail: typeof input) =>
    (
      await spendMacMailSendApproval({
        ...origin,
        approvalId: 'm1',
        describes: { action: 'send-mail', target: macMailSendApprovalTarget(mail) },
      })
    ).kind;
  expect(await spend({ ...input, to: ['c@x'] })).toBe('mismatch');
  expect((await Promise.all([spend(input), spend(input)])).toSorted()).toEqual(['already-spent', 'spent']);
});
