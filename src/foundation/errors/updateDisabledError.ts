import { TambError, type TambErrorRecord } from './tambError.ts';

export type UpdateDisabledReason = 'disabled-by-env' | 'lab-build' | 'not-packaged' | 'unsupported-platform';

/** The record for an update check that never ran. */
export const updateDisabledError = (reason: UpdateDisabledReason): TambErrorRecord =>
  TambError.updateDisabled({ reason });
