import {
  choice,
  flag,
  nonEmptyText,
  text,
  textMatching,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** The last one is for the maker's own people. */
export const UPDATE_TRACKS = ['stable', 'nightly', 'dogfood'] as const;
export type UpdateTrack = (typeof UPDATE_TRACKS)[number];

export const isTambUpdateTrack = (value: unknown): value is UpdateTrack => isOneOf(UPDATE_TRACKS, value);
export const updateTrack = payloadMatching('update track', isTambUpdateTrack);

const updateFailure = rpcVariants('kind', {
  feed_http_status: { httpStatus: wholeNumber('HTTP status', 100, 599) },
  feed_malformed: {},
  feed_fetch_failed: {},
  update_apply_unsupported: {},
  installer_backend_unavailable: {},
  installer_signature_invalid: {},
  update_failed: {},
  staging_declined: {},
  staging_failed: {},
  staging_timeout: { version: nonEmptyText },
});
export type UpdateFailure = Checked<typeof updateFailure>;

const updateCheckResult = rpcVariants('result', {
  'up-to-date': {},
  'available-from-package-manager': { version: text },
  error: { failure: updateFailure, message: text },
});
export type UpdateCheckResult = Checked<typeof updateCheckResult>;

const fraction = payloadMatching(
  'number from 0 to 1',
  (value): value is number => typeof value === 'number' && value >= 0 && value <= 1,
);

const updateState = rpcVariants('type', {
  disabled: { reason: choice('disabled-by-env', 'lab-build', 'not-packaged', 'unsupported-platform') },
  idle: { lastCheck: rpcOptional(updateCheckResult) },
  checking: {},
  available: { version: text },
  /** `progress` is null while nobody knows how much there is to load. */
  downloading: { version: text, progress: rpcNullable(fraction) },
  staging: { version: text },
  ready: { version: text, lastCheck: rpcOptional(updateCheckResult) },
  /** A newer version is there, but an app outside the Applications folder can't be replaced. */
  'move-required': { version: text, canMove: flag },
});
export type UpdateState = Checked<typeof updateState>;

/** How to update by hand where the app can't do it itself. */
const manualUpdate = rpcVariants('kind', {
  package: {
    format: choice('deb', 'rpm'),
    url: rpcOptional(text),
    /** Whether the package manager knows where the app's packages come from. */
    repository: choice('present', 'missing'),
    /** An update is required, and the package manager doesn't have it yet. */
    isBehind: rpcOptional(flag),
  },
  download: { url: text },
});
export type ManualUpdate = Checked<typeof manualUpdate>;

const updateStatus = rpcObject({
  state: updateState,
  delivery: choice('feed', 'package-manager', 'manual'),
  currentVersion: text,
  currentBuiltAt: rpcOptional(textMatching('date', (value) => !Number.isNaN(Date.parse(value)))),
  currentTrack: updateTrack,
  trackOverride: rpcNullable(updateTrack),
  buildDefaultTrack: rpcNullable(updateTrack),
  availableTracks: rpcArray(updateTrack),
  isTrackManagedByPolicy: flag,
  /** The app can't be used before it is updated. */
  isBelowMinimumVersion: flag,
  autoUpdateWhenIdle: flag,
  manualUpdate: rpcOptional(manualUpdate),
});
export type UpdateStatus = Checked<typeof updateStatus>;

export const isUpdateStatus = (value: unknown): value is UpdateStatus => updateStatus.check(value, []).ok;

/** What became of the wish to restart into an update. */
export interface UpdateRestart {
  status: 'requested' | 'not-ready' | 'superseded' | 'no-staged-installer';
  /** The update is ready, but a restart would cut off a call, a dictation, or a prompt or file on its way. */
  isUserBusy?: true;
}

export interface PendingRestart {
  version: string;
}
