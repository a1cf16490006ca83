import { expect, test } from 'vitest';
import { isUpdateStatus } from './updateStatus.ts';

const status = {
  state: { type: 'idle' },
  delivery: 'feed',
  currentVersion: '1.0.0',
  currentTrack: 'stable',
  trackOverride: null,
  buildDefaultTrack: 'stable',
  availableTracks: ['stable', 'nightly'],
  isTrackManagedByPolicy: false,
  isBelowMinimumVersion: false,
  autoUpdateWhenIdle: true,
};
const failed = (failure: object) => ({
  state: { type: 'idle', lastCheck: { result: 'error', message: '', failure } },
});
const downloading = (progress: unknown) => ({ state: { type: 'downloading', version: '2', progress } });

test.each<[object, boolean]>([
  [{}, true],
  [downloading(null), true],
  [downloading(1), true],
  [downloading(1.01), false],
  [downloading(undefined), false],
  [failed({ kind: 'feed_http_status', httpStatus: 503 }), true],
  [failed({ kind: 'feed_http_status', httpStatus: 99 }), false],
  [failed({ kind: 'staging_timeout', version: '' }), false],
  [{ state: { type: 'sleeping' } }, false],
  [{ availableTracks: ['stable', 'weekly'] }, false],
  [{ currentBuiltAt: 'yesterday' }, false],
])('a status with %j is valid: %s', (change, expected) => {
  expect(isUpdateStatus({ ...status, ...change })).toBe(expected);
});
