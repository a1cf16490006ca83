import { withoutAbsent } from '../withoutAbsent.ts';
import type { TelemetryValue } from './telemetryValues.ts';

/** The metadata of a log record: the fields given, without those that are absent. */
export const logFields = <Fields extends { [Name in keyof Fields]: TelemetryValue | undefined }>(
  fields: Fields,
) => withoutAbsent(fields);
