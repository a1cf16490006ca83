import { expect, test } from 'vitest';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import {
  applyAutoReviewLock,
  type AutoReviewLock,
  levelsToChoose,
  needsConnectorWriteApproval,
  type ToolRecord,
} from './autoReviewLock.ts';

const reviewed: AutoReviewLock = { lock: 'free', autoReview: 'on', readsAllowed: false };
const unreviewed: AutoReviewLock = { lock: 'free', autoReview: 'off', readsAllowed: false };
const enforced: AutoReviewLock = { lock: 'locked', autoReview: 'on', readsAllowed: false };

type Levels = [group: ToolPermissionLevel | undefined, own: ToolPermissionLevel | undefined];

test.for<[of: string, lock: AutoReviewLock, tool: Partial<ToolRecord>, given: Levels, held: Levels]>([
  [
    'nothing changes where the user has reviews',
    reviewed,
    {},
    ['always_allow', undefined],
    ['always_allow', undefined],
  ],
  [
    'without reviews, a reviewed tool reads as "always"',
    unreviewed,
    {},
    ['auto_review', undefined],
    ['always_allow', 'always_allow'],
  ],
  ['a blocked tool stays blocked', unreviewed, {}, [undefined, 'blocked'], ['always_allow', 'blocked']],
  [
    'the team’s reviews take the place of "always"',
    enforced,
    {},
    ['always_allow', 'always_allow'],
    ['auto_review', 'auto_review'],
  ],
  [
    'a stricter group holds for its tools',
    enforced,
    {},
    ['needs_approval', 'always_allow'],
    ['needs_approval', 'needs_approval'],
  ],
  [
    'a tool that only reads may go through',
    { ...enforced, readsAllowed: true },
    { isReadOnly: true },
    ['always_allow', undefined],
    ['always_allow', undefined],
  ],
  [
    'a tool that writes is reviewed where reads may go through',
    { ...enforced, readsAllowed: true },
    {},
    ['always_allow', undefined],
    ['auto_review', undefined],
  ],
  [
    'the team approves each change',
    unreviewed,
    { needsWriteApproval: true },
    ['always_allow', undefined],
    ['auto_review', undefined],
  ],
])('%s', ([, lock, tool, [groupPermission, permission], held]) => {
  const given = { ...tool, ...(groupPermission && { groupPermission }), ...(permission && { permission }) };
  const result = applyAutoReviewLock(given, lock);
  expect([result.groupPermission, result.permission]).toEqual(held);
});

test.for<[of: string, lock: AutoReviewLock, tool: ToolRecord, group: string, own: string]>([
  ['with reviews', reviewed, {}, 'auto_review always_allow needs_approval', 'always_allow needs_approval'],
  ['without', unreviewed, {}, 'always_allow needs_approval', 'always_allow needs_approval'],
  ['the team’s reviews', enforced, {}, 'auto_review needs_approval', 'needs_approval'],
  [
    'changes that the team approves',
    unreviewed,
    { needsWriteApproval: true },
    'auto_review needs_approval',
    'needs_approval',
  ],
])('only permission levels that will take effect can be chosen: %s', ([, lock, tool, group, own]) => {
  const levels = ['auto_review', 'always_allow', 'needs_approval'] as const;
  expect(levelsToChoose(levels, 'groupPermission', tool, lock).join(' ')).toBe(group);
  expect(levelsToChoose(levels.slice(1), 'permission', tool, lock).join(' ')).toBe(own);
});

test('connectors may make changes without approval only at addresses that the team trusts', () => {
  const policy = { connectorWritesNeedApproval: true, connectorWriteTrustedUrls: ['https://a.example/'] };
  const needs = (server: Parameters<typeof needsConnectorWriteApproval>[0]) =>
    needsConnectorWriteApproval(server, policy);
  expect([
    needs({ servedBy: 'mivren', url: 'https://a.example' }),
    needs({ servedBy: 'mivren', url: 'https://a.example.evil.example/' }),
    needs({ servedBy: 'mivren' }),
    needs({ url: 'https://a.example/' }),
    needsConnectorWriteApproval({ servedBy: 'orvo' }, {}),
  ]).toEqual([false, true, true, true, false]);
});
