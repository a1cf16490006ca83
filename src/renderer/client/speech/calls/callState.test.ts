import { expect, test } from 'vitest';
import { type CallCourse, type CallState, type CallStep, courseOf, nextCallState } from './callState.ts';
import type { VoiceLine } from './line/voiceLine.ts';

const redials = { ofCall: 0, sinceLastingLine: 0, ofSilentPath: 0 };
const course = { connectedAtMs: 1, redials } as CallCourse;
const dialled: CallState = { phase: 'connecting', lineScope: new AbortController() };

/** Each line opens, lasts so long, and breaks; then the next one is dialled. */
const after = (...linesLastedMs: number[]) =>
  linesLastedMs.reduce<CallState>((state, lastedMs) => {
    const steps: CallStep[] = [
      { type: 'line-opened', line: {} as VoiceLine, course: courseOf(state) ?? course, atMs: 0 },
      { type: 'line-lost', isSilentPath: false, atMs: lastedMs },
      { type: 'redialled' },
    ];
    return steps.reduce(nextCallState, state);
  }, dialled);

test.each([
  ['that break at once add up', [100, 100, 100], 3],
  ['before one that lasted no longer count', [100, 100, 60_000], 1],
])('lines %s', (_, lastedMs, sinceLastingLine) => {
  expect(courseOf(after(...lastedMs))?.redials).toMatchObject({ ofCall: 3, sinceLastingLine });
});

test('a line that opens after the caller has hung up doesn’t bring the call back', () => {
  const ended = nextCallState(after(100), { type: 'ended', hasBrokenOff: false });
  expect(nextCallState(ended, { type: 'line-opened', line: {} as VoiceLine, course, atMs: 0 })).toBe(ended);
});
