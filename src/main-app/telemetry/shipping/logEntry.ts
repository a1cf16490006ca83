import type { AdmittedFields, Level } from '../telemetry.ts';

/** Something that has happened, on its way to the service. */
export interface LogEntry {
  /** Lets the service recognise an entry that it already has, when only its answer was lost. */
  id: string;
  level: Level;
  event: string;
  fields: AdmittedFields;
  /** When it happened, in milliseconds since the epoch. */
  timestampMs: number;
}

/** Entries older than this say nothing any more. */
export const LONGEST_ENTRY_AGE_MS = 24 * 60 * 60_000;
export const MOST_ENTRIES = 1000;
