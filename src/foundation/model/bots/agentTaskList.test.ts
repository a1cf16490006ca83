import { expect, test } from 'vitest';
import { normalizeAgentListItem, TRACKED_ISSUE_KEY } from './agentTaskList.ts';

const bare = { id: 't1', name: '', description: '', status: 'open', updatedAtMs: 0 };

test.each([
  [
    'no more than an id',
    { id: 't1', subagentIds: [], followed: false, fileCount: 0, automationId: '' },
    bare,
  ],
  ['a status in other letters', { id: 't1', status: ' DONE ' }, { ...bare, status: 'done' }],
  ['a status of several words', { id: 't1', status: 'done-ish' }, bare],
  [
    'an issue that was given up',
    {
      id: 't1',
      status: 'open',
      statusCategory: 'canceled',
      statusId: 's1',
      fileCount: 3,
      documentLinkCount: 2,
    },
    {
      ...bare,
      status: 'done',
      fileCount: 2,
      tracked: { key: 't1', statusId: 's1', statusLabel: 's1', category: 'canceled' },
    },
  ],
  [
    'an issue in a state of its own',
    { id: 't1', key: 'ABC-1', statusCategory: 'blocked', statusLabel: 'Blocked' },
    { ...bare, tracked: { key: 'ABC-1', statusId: '', statusLabel: 'Blocked', category: 'unknown' } },
  ],
  [
    'times and lists',
    { id: 't1', updatedAtMs: 1_700_000_000_000n, pinnedAtMs: 5n, unreadEntryId: 'e1', subagentIds: ['s'] },
    { ...bare, updatedAtMs: 1_700_000_000_000, pinnedAtMs: 5, unreadEntryId: 'e1', subagentIds: ['s'] },
  ],
])('reads a task with %s', (_case, row, item) => {
  expect(normalizeAgentListItem(row)).toStrictEqual(item);
});

test.each([
  ['ABC-12', true],
  ['ABC-012', false],
  ['ABC-12345678901', false],
  ['A1-2', false],
  ['see ABC-12', false],
])('%s is the key of an issue: %s', (text, isKey) => {
  expect(TRACKED_ISSUE_KEY.test(text)).toBe(isKey);
});
