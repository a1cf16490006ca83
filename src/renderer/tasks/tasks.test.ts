import { expect, test } from 'vitest';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { AgentTask } from '../client/activity/threadMarks.ts';
import {
  pendingTaskRows,
  sidebarStatusSections,
  sidebarThreadRows,
  TASK_GROUPS,
} from './board-rows/boardRows.ts';
import { normalisePromptPieces, promptPiecesOf } from './promptPieces.ts';
import { arrangeThreads, placeThreads } from './threadTray.ts';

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

test('the tray keeps what moved or was touched lately, and takes up what needs the user', () => {
  const at = (id: string, days: number, dot: 'blocked' | null = null) => ({
    task: task(id, { updatedAtMs: (30 - days) * DAY_MS }),
    isWorking: false,
    dot,
  });
  const threads = [at('fresh', 0.5), at('touched', 20), at('older', 3), at('stale', 20)];
  const placement = placeThreads(
    threads,
    [{ taskId: 'touched', timestampMs: 30 * DAY_MS }],
    () => null,
    30 * DAY_MS,
  );
  expect(arrangeThreads(threads, placement)).toEqual({ active: ['fresh', 'touched'], overflow: ['older'] });
  expect(arrangeThreads([at('stale', 20, 'blocked'), at('came', 20)], placement).active).toEqual([
    'stale',
    'came',
  ]);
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
