import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createForegroundReports } from './foregroundReports.ts';

test('the backend hears when the user comes, to which chat, or leaves, but not of a change of windows', async () => {
  const clock = createManualClock();
  const told: unknown[] = [];
  let isInFront = false;
  let isSignedIn = false;
  let isOffline = false;
  const reports = createForegroundReports({
    presence: {
      async report({ intent, agentId }) {
        if (isOffline) throw new Error('offline');
        told.push([intent, agentId]);
        return { presenceTtlMs: 0 };
      },
    },
    viewedAgents: { viewNow: () => (isInFront ? { agentId: 'a', viewing: true } : { viewing: false }) },
    isInFront: () => isInFront,
    isSignedIn: async () => isSignedIn,
    clock,
  });
  const turn = async (isNow: boolean, forMs: number) => {
    isInFront = isNow;
    reports.noteAttentionMoved();
    await clock.advance(forMs);
    return told.splice(0);
  };
  expect(await turn(true, 5_000)).toEqual([]);
  isSignedIn = true;
  expect(await turn(true, 5_000)).toEqual([['app_foreground', 'a']]);
  expect(await turn(false, 50)).toEqual([]);
  expect(await turn(true, 5_000)).toEqual([]);
  expect(await turn(false, 5_000)).toEqual([['app_background', undefined]]);
  isOffline = true;
  expect(await turn(true, 5_000)).toEqual([]);
  isOffline = false;
  expect(await turn(true, 5_000)).toEqual([['app_foreground', 'a']]);
  // The network goes with the lid, and may be back only after the user is.
  isOffline = true;
  expect(await turn(false, 5_000)).toEqual([]);
  isOffline = false;
  expect(await turn(true, 5_000)).toEqual([['app_foreground', 'a']]);
});
