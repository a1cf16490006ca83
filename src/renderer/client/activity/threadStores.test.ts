import { expect, test } from 'vitest';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { SendResolution } from '../send/outbox.ts';
import { createKnownThreads } from './knownThreads.ts';
import { createTaskSubmissions } from './taskSubmissions.ts';
import type { AgentTask } from './threadMarks.ts';

const task = (id: string): AgentTask => ({ id, name: id, description: '', status: 'open', updatedAtMs: 1 });

function twoRequests(knownIds: string[] | null) {
  const known = createKnownThreads();
  if (knownIds) known.note('bot', knownIds.map(task));
  const bot = createCell<Pick<AgentRow, 'isRunning' | 'lastTurnSettlement' | 'workingTaskSessionIds'>>({
    isRunning: true,
  });
  const resolutions = createListeners<[Pick<SendResolution, 'nonce' | 'outcome'>]>();
  const undelivered = createListeners<[string]>();
  const store = createTaskSubmissions({
    ...known,
    onSendResolved: resolutions.add,
    onSendUndelivered: undelivered.add,
    roster: { snapshots: bot, agentNow: bot.get },
  });
  for (const nonce of ['older', 'newer']) store.note({ agentId: 'bot', nonce, prompt: nonce });
  return {
    store,
    resolve: resolutions.tell,
    stall: undelivered.tell,
    list: (...ids: string[]) => known.note('bot', ids.map(task)),
    work: (workingTaskSessionIds: string[]) => bot.set({ isRunning: true, workingTaskSessionIds }),
    settle: (clientNonce: string, outcome: string) =>
      bot.set({
        isRunning: false,
        lastTurnSettlement: { turnId: 't', settledAtMs: 1, clientNonce, outcome },
      }),
    notes: () => store.snapshots.get().map(({ nonce, outcome }) => `${nonce} ${outcome}`),
  };
}

test('a new thread takes the place of one request, however often it is listed', () => {
  const { list, notes } = twoRequests(['a']);
  list('a', 'b');
  list('b', 'a');
  expect(notes()).toEqual(['newer null']);
  list('a', 'b', 'c');
  expect(notes()).toEqual([]);
});

test('a request takes no thread for its own if the threads hadn’t been read before it was sent', () => {
  const { list, notes } = twoRequests(null);
  list('a', 'b');
  expect(notes()).toHaveLength(2);
});

test.each([
  ['older', 'completed', ['newer null', 'older answered']],
  ['older', 'interrupted', ['newer null', 'older unfinished']],
  ['newer', 'completed', ['newer answered', 'older answered']],
])('the turn of the %s request ends %s', (nonce, outcome, wanted) => {
  const { settle, notes } = twoRequests([]);
  settle(nonce, outcome);
  expect(notes()).toEqual(wanted);
});

test('a failed turn ends the oldest request, unless it was in a thread', () => {
  const { store, notes, work } = twoRequests([]);
  work(['task:a']);
  store.noteTurnFailure({ agentId: 'bot' });
  work([]);
  store.noteTurnFailure({ agentId: 'bot' });
  expect(notes()).toEqual(['newer null', 'older unfinished']);
});

test('a request that fails or is cancelled after waiting offline is no longer being started', () => {
  const { resolve, notes } = twoRequests([]);
  resolve({ nonce: 'newer', outcome: 'failed' });
  resolve({ nonce: 'older', outcome: 'deleted' });
  expect(notes()).toEqual(['newer unfinished']);
});

test('a request that doesn’t get through says so, until it has', () => {
  const { stall, resolve, notes } = twoRequests([]);
  stall('older');
  expect(notes()).toEqual(['newer null', 'older undelivered']);
  resolve({ nonce: 'older', outcome: 'accepted' });
  expect(notes()).toEqual(['newer null', 'older null']);
});

test('a thread that has left its list is still known', () => {
  const known = createKnownThreads();
  known.note('bot', [task('a')]);
  known.note('bot', []);
  expect(known.seenTaskSnapshots.get().get('bot/a')).toEqual(task('a'));
});
