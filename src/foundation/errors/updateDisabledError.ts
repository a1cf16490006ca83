import { TambError, type TambErrorRecord } from './tambError.ts';

// LATER(updates): the check for an update reports this.

export type UpdateDisabledReason = 'disabled-by-env' | 'lab-build' | 'not-packaged' | 'unsupported-platform';

/** The record under which a check is reported that never ran. */
export const updateDisabledError = (reason: UpdateDisabledReason): TambErrorRecord =>
  TambError.updateDisabled({ reason });
