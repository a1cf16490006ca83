import { createServer } from 'node:http';
import { expect, onTestFinished, test } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { listenOnLoopback } from '../../../local-cloud/serving/loopback.ts';
import { createClockLead } from './clockLead.ts';

interface Answer {
  /** How far this computer's clock is ahead. */
  leadMs?: number;
  tookMs?: number;
  headers?: Record<string, string>;
  status?: number;
}

const otherTime = new Date(Date.now() - DAY_MS).toUTCString();
const answers: readonly [name: string, answer: Answer, knownMs: number][] = [
  ['clocks differ a little', { leadMs: 8000 }, 0],
  ['the line is slow', { tookMs: 5 * MINUTE_MS }, 0],
  ['one answer is odd', { headers: { date: otherTime } }, 0],
  ['it names no time', { headers: { date: 'soon' } }, 0],
  ['it comes from a cache', { headers: { date: otherTime, age: '86400' } }, 0],
  ['it comes from a cache again', { headers: { date: otherTime, age: '86400' } }, 0],
  ['it is an error of a proxy', { headers: { date: otherTime }, status: 502 }, 0],
  ['the clock is ahead, by the refusal of a token', { leadMs: 3 * HOUR_MS, status: 401 }, 0],
  ['and still is', { leadMs: 3 * HOUR_MS }, 3 * HOUR_MS],
  ['the line is slow again', { leadMs: 3 * HOUR_MS, tookMs: 5 * MINUTE_MS }, 3 * HOUR_MS],
  ['the clock was set right', {}, 3 * HOUR_MS],
  ['and still is right', {}, 0],
  ['the clock is behind', { leadMs: -2 * HOUR_MS }, 0],
  ['and still is, on a slow line', { leadMs: -2 * HOUR_MS, tookMs: 3000 }, -2 * HOUR_MS],
];

test('the backend’s answers show how far this computer’s clock is ahead', async () => {
  let [backendMs, answer, knownMs] = [Date.now(), answers[0]![1], 0];
  const server = createServer((_, response) => {
    backendMs += answer.tookMs ?? 0;
    response.setHeader('date', new Date(backendMs).toUTCString());
    response.writeHead(answer.status ?? 200, answer.headers).end();
  });
  const backendUrl = await listenOnLoopback(server, {});
  onTestFinished(() => void server.close());
  const lead = createClockLead({
    backend: { backendUrl },
    clock: { now: () => backendMs + (answer.leadMs ?? 0) },
    onChanged: (ms) => void (knownMs = ms),
  });
  const fetch = lead.listenTo(globalThis.fetch);
  for (const [name, next, expectedMs] of answers) {
    answer = next;
    await (await fetch(backendUrl)).text();
    expect(Math.abs(knownMs - expectedMs), name).toBeLessThan(1000);
  }
});
