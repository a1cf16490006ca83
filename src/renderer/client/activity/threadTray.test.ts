import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { arrangeThreads, placeThreads, type ThreadTrayFacts } from './threadTray.ts';

const NOW = 30 * DAY_MS;
const at = (id: string, days: number, more?: Partial<ThreadTrayFacts>): ThreadTrayFacts => ({
  id,
  isWorking: false,
  lastMessageAtMs: NOW - days * DAY_MS,
  ...more,
});
const said = { kind: 'message', content: '', timestampMs: NOW } as const;

test('a finished thread makes room once the user has gone on in the conversation itself', () => {
  const threads = [
    at('done', 0.5, { isFinished: true }),
    at('done-pinned', 0.5, { isFinished: true, isPinned: true }),
    at('done-since', 0, { isFinished: true }),
    at('open', 0.5),
  ];
  const placedAfter = (entry: Partial<TranscriptEntry>) => {
    const own = { ...said, id: '1', role: 'user', timestampMs: NOW - 0.1 * DAY_MS, ...entry };
    return arrangeThreads(
      threads,
      placeThreads(threads, [own as TranscriptEntry], () => null, NOW),
    ).overflow;
  };
  expect(placedAfter({})).toEqual(['done']);
  expect(placedAfter({ taskId: 'other' })).toEqual([]);
  expect(placedAfter({ role: 'assistant' })).toEqual([]);
});

test('the tray keeps threads that changed or were used lately, and adds those that need the user', () => {
  const threads = [at('fresh', 0.5), at('touched', 20), at('asked', 20), at('older', 3), at('stale', 20)];
  const conversation: TranscriptEntry[] = [
    { ...said, id: '1', taskId: 'touched' },
    { ...said, id: '2', toAgent: { id: 'asked' } },
  ];
  const placement = placeThreads(threads, conversation, () => null, NOW);
  expect(arrangeThreads(threads, placement)).toEqual({
    active: ['fresh', 'touched', 'asked'],
    overflow: ['older'],
  });
  const changed = [at('stale', 20, { isBlocked: true }), at('older', 3, { isWorking: true }), at('came', 20)];
  expect(arrangeThreads(changed, placement).active).toEqual(['stale', 'older', 'came']);
});
