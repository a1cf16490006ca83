import { expect, test } from 'vitest';
import type { UpdateTrack } from '../../../contracts/host/updateStatus.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { isPackageManagerBehind, requirementOf, type RequirementFacts } from './updatePolicy.ts';
import { effectiveTrackOf } from './updateTracks.ts';

const free = {
  managedTrack: null,
  unlocksInternalTracks: false,
  minimumVersion: null,
  longestBuildAgeDays: null,
  isLive: true,
};

test.each<
  [
    string,
    Partial<typeof free> | { managedTrack: UpdateTrack },
    UpdateTrack | null,
    UpdateTrack | null,
    UpdateTrack,
  ]
>([
  ['the policy', { managedTrack: 'stable' }, 'nightly', 'dogfood', 'stable'],
  ['the user', {}, 'nightly', 'stable', 'nightly'],
  ['the build, where the user may not', {}, 'dogfood', 'nightly', 'nightly'],
  ['the user, where they may', { unlocksInternalTracks: true } as never, 'dogfood', null, 'dogfood'],
  ['nobody', {}, null, null, 'stable'],
])('the track is chosen by %s', (_, policy, chosen, buildDefault, track) => {
  expect(effectiveTrackOf({ ...free, ...policy }, chosen, buildDefault)).toBe(track);
});

const nowMs = 1_000 * DAY_MS;
const facts: RequirementFacts = {
  policy: free,
  currentVersion: '1.5.0',
  currentBuiltAt: new Date(nowMs - 100 * DAY_MS).toISOString(),
  isRefusedByBackend: false,
  offeredVersion: '2.0.0',
  nowMs,
};
const old = { ...free, longestBuildAgeDays: 90 } as never;

test.each<[string, Partial<RequirementFacts>, boolean, Record<string, boolean>]>([
  ['nothing is asked', {}, false, { '1.5.0': false }],
  ['the minimum is reached', { policy: { ...free, minimumVersion: '1.5.0' } as never }, false, {}],
  [
    'the minimum is newer',
    { policy: { ...free, minimumVersion: '1.6.0' } as never },
    true,
    { '1.5.0': true, '1.5.5': true, '1.6.0': false },
  ],
  ['the minimum is no version', { policy: { ...free, minimumVersion: 'new' } as never }, false, {}],
  ['the backend refuses', { isRefusedByBackend: true }, true, { '1.9.0': true, '2.0.0': false }],
  ['the build is old', { policy: old }, true, { '1.9.0': true }],
  ['the build is old, and the latest', { policy: old, offeredVersion: null }, false, {}],
])('whether an update is required when %s', (_, more, isRequired, behind) => {
  const all = { ...facts, ...more };
  expect(requirementOf(all) !== null).toBe(isRequired);
  for (const [candidate, isBehind] of Object.entries(behind))
    expect([candidate, isPackageManagerBehind(all, candidate)]).toEqual([candidate, isBehind]);
});
