import type { SQLOutputValue } from 'node:sqlite';
import { dateOfAppleSeconds } from '../archives/archivedValues.ts';

export type Row = Record<string, SQLOutputValue>;

/** SQL for a date column in seconds. Newer systems store nanoseconds, more than a number holds exactly. */
export const secondsSql = (column: string): string =>
  `(CASE WHEN ${column} > 1e12 THEN ${column} / 1e9 ELSE ${column} END)`;

/** SQL: the message `m` is no tapback, nor anything else that only belongs to another message. */
export const STANDS_ALONE_SQL = 'COALESCE(m.associated_message_type, 0) NOT BETWEEN 2000 AND 3999';

/** SQLite lets any column hold any type. An empty text counts as none. */
export const textIn = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined;

export const dateIn = (seconds: unknown): string | undefined =>
  typeof seconds === 'number' && seconds !== 0
    ? (dateOfAppleSeconds(seconds).toJSON() ?? undefined)
    : undefined;
