import { expect, test } from 'vitest';
import type { AgentTask } from '../client/activity/threadMarks.ts';
import {
  pendingTaskRows,
  sidebarStatusSections,
  sidebarThreadRows,
  TASK_GROUPS,
} from './board-rows/boardRows.ts';
import { normalisePromptPieces, promptPiecesOf } from './promptPieces.ts';

const task = (id: string, more?: Partial<AgentTask>): AgentTask => ({
  id,
  name: id,
  description: '',
  status: 'open',
  updatedAtMs: 1,
  ...more,
});

test('the board groups by status: Bots that wait, then requests, then the newest thread', () => {
  const bots = [
    { id: 'b', workingTaskSessionIds: ['task:old', 'task:new'], awaitingSessionIds: ['task:asks'] },
  ];
  const tasks = [
    task('old'),
    task('new', { updatedAtMs: 2 }),
    task('asks'),
    task('news', { status: 'done', unreadEntryId: 'e' }),
  ];
  const sent = { prompt: '', knownTaskIds: [], priorSettlementNonce: null, outcome: null };
  const pending = pendingTaskRows(
    [
      { ...sent, agentId: 'b', nonce: 'n' },
      { ...sent, agentId: 'gone', nonce: 'x' },
    ],
    bots,
  );
  const items = sidebarStatusSections(
    TASK_GROUPS,
    pending,
    sidebarThreadRows(bots, new Map([['b', tasks]]), new Map(), []),
    [{ agentId: 'c', reason: 'A draft to send', sinceMs: 1 }],
  );
  expect(
    items.map((item) => item.key + (item.kind !== 'status' && item.isFirstInSection ? '*' : '')).join(' '),
  ).toBe('status:attention waiting:c* b/asks status:unread b/news* status:working pending:n* b/new b/old');
});

test('a prompt becomes one line with its mentions', () => {
  const words = (text: string) => ({ type: 'text', text });
  const content = [
    { type: 'paragraph', content: [words(' Ask \n '), { type: 'mention', attrs: { id: 'wren' } }] },
    {
      type: 'paragraph',
      content: [words(' for '), { type: 'workflowReference', attrs: { label: 'quotes' } }, words(' ')],
    },
  ];
  expect(normalisePromptPieces(promptPiecesOf({ type: 'doc', content }))).toEqual([
    { kind: 'text', text: 'Ask ' },
    { kind: 'mention', id: 'wren', label: 'wren' },
    { kind: 'text', text: ' for quotes' },
  ]);
});
