import { expect, test } from 'vitest';
import type { LocalToolResolution } from '../../../contracts/coordinator/methods/requests.ts';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { type ResolveDeps, resolveLocalToolPermissionAsk } from './resolveAsk.ts';

type Ask = Partial<LocalToolPermissionAsk>;
const text: Ask = {
  action: 'send-imessage',
  target: '+1 555 0100\nHi',
  standingGrant: { kind: 'offered', recipient: '+15550100' },
};
const broken = () => Promise.reject(new Error('disk'));

test.each<[string, Ask, LocalToolResolution, Partial<ResolveDeps>, LocalToolResolution, string[]]>([
  ['once', {}, 'allow-once', {}, 'allow-once', ['approve r1 ls']],
  [
    'once in a folder',
    { workingDirectory: 'notes' },
    'allow-once',
    {},
    'allow-once',
    ['approve r1 ls notes'],
  ],
  ['deny', {}, 'deny', {}, 'deny', []],
  ['always', {}, 'always', {}, 'always', ['set always']],
  ['never', {}, 'never', {}, 'never', ['set never']],
  [
    'always under a ceiling',
    {},
    'always',
    { setPermission: async () => 'ask' },
    'allow-once',
    ['approve r1 ls'],
  ],
  ['never, not saved', {}, 'never', { setPermission: broken }, 'deny', ['report']],
  [
    'always against the team',
    { standingGrant: { kind: 'unavailable', reason: 'team-policy' } },
    'always',
    {},
    'allow-once',
    ['approve r1 ls'],
  ],
  ['once, for a mail', { action: 'send-mail' }, 'allow-once', {}, 'deny', []],
  ['always for one call', { action: 'run-phone-tool' }, 'always', {}, 'allow-once', ['approve r1 ls']],
  ['always for a recipient', text, 'always', {}, 'always', ['grant +15550100', `approve r1 ${text.target}`]],
  ['never for a recipient', text, 'never', {}, 'deny', []],
  [
    'always for somebody not shown',
    { ...text, target: '+1999\nHi' },
    'always',
    {},
    'allow-once',
    ['approve r1 +1999\nHi'],
  ],
  [
    'always for another computer’s recipient',
    text,
    'always',
    { recordApprovalLocally: false },
    'allow-once',
    [],
  ],
])('what follows the answer “%s”', async (_, fields, wish, changed, sent, effects) => {
  const done: string[] = [];
  const ask = { requestId: 'r1', action: 'run-command', target: 'ls', status: 'pending', ...fields } as const;
  const resolved = await resolveLocalToolPermissionAsk(ask, wish, {
    recordApprovalLocally: true,
    async setPermission(permission) {
      done.push(`set ${permission}`);
      return permission;
    },
    recordStandingGrant: async ({ recipient }) => ({ stored: done.push(`grant ${recipient}`) > 0 }),
    recordApproval: async ({ approvalId, target, workingDirectory = '' }) =>
      void done.push(`approve ${approvalId} ${target} ${workingDirectory}`.trim()),
    report: () => void done.push('report'),
    ...changed,
  });
  expect([resolved, done]).toEqual([{ sent, standingSaveFailed: changed.setPermission === broken }, effects]);
});
