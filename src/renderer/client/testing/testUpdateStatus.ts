import type { UpdateStatus } from '../../../contracts/host/updateStatus.ts';

export const testUpdateStatus = (state: UpdateStatus['state']): UpdateStatus => ({
  state,
  delivery: 'feed',
  currentVersion: '1.18.0',
  currentTrack: 'stable',
  trackOverride: null,
  buildDefaultTrack: null,
  availableTracks: ['stable'],
  isTrackManagedByPolicy: false,
  isBelowMinimumVersion: false,
  autoUpdateWhenIdle: true,
});
