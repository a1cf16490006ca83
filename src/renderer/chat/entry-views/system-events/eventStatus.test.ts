import { expect, test } from 'vitest';
import { eventStatusOf } from './eventStatus.ts';

test.each([
  [{ status: 'running' }, true, 'running'],
  [{ status: 'running' }, null, 'running'],
  [{ status: 'running' }, false, 'interrupted'],
  [{ status: 'running', atMs: 90_000 }, false, 'running'],
  [{ status: 'running', atMs: 1_000 }, false, 'interrupted'],
  [{ status: 'failed' }, true, 'failed'],
  [{}, true, null],
])('the event %j, with the Bot running: %s, shows as %s', (event, isAgentRunning, status) => {
  const facts = { isAgentRunning, nowMs: 100_000 };
  expect(eventStatusOf({ type: 'task-changed', ...event }, facts)).toBe(status);
});
