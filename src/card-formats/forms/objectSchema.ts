import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { record, satisfying } from '../checks/checks.ts';

const isRecordOrNothing = (value: unknown): value is Record<string, unknown> | null | undefined =>
  value == null || isUnknownRecord(value);

/** The form that a connector's server wants filled in, as a flat JSON Schema. One without fields asks for a yes alone. */
export const objectSchema = record({ properties: satisfying(isRecordOrNothing) });
