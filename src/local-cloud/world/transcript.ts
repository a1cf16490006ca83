import { randomUUID } from 'node:crypto';

/** An entry as the app's pages know it. `id` and `seq` never change. */
export interface Entry {
  id: string;
  seq: number;
  kind: string;
  timestampMs: number;
  [field: string]: unknown;
}

export type NewEntry = { kind: string; id?: string; timestampMs?: number } & Record<string, unknown>;

/** `version` counts the changes within a generation: each takes the next number, and a clearing the last. */
export type TranscriptChange =
  | { kind: 'appended' | 'updated'; entry: Entry; version: number }
  | { kind: 'removed'; id: string; seq: number; version: number }
  | { kind: 'cleared'; version: number };

export interface TranscriptRecord {
  agentId: string;
  /** Empty for the Bot's default session. Its threads are part of it: each of their entries names its task. */
  sessionId: string;
  /** Grows with each clearing. */
  generation: number;
  version: number;
  lastSeq: number;
  rows: { entry: Entry; version: number }[];
  removed: { id: string; seq: number; version: number }[];
}

export interface TranscriptPage {
  /** Oldest first. */
  entries: Entry[];
  older: Entry | undefined;
}

export interface Transcript {
  readonly record: Readonly<TranscriptRecord>;
  append(entry: NewEntry): Entry;
  /** Changes an entry, unless it is gone. */
  update(id: string, fields: Record<string, unknown>): Entry | undefined;
  remove(id: string): void;
  clear(): void;
  find(id: string): Entry | undefined;
  page(of: { limit: number; beforeSeq?: number | undefined }): TranscriptPage;
}

/** The part of a conversation that belongs to a thread, or without a thread, the part that belongs to none. */
export function partOf(whole: Transcript, taskId: string | undefined): Transcript {
  return {
    ...whole,
    get record() {
      const rows = whole.record.rows.filter(({ entry }) => entry.taskId === taskId);
      return { ...whole.record, rows };
    },
    append: (entry) => whole.append({ ...entry, ...(taskId && { taskId }) }),
  };
}

export function newTranscriptRecord(agentId: string, sessionId: string): TranscriptRecord {
  // Readers take version 0 for "nothing known", so an empty transcript already has version 1.
  return { agentId, sessionId, generation: 0, version: 1, lastSeq: 0, rows: [], removed: [] };
}

export function openTranscript(
  record: TranscriptRecord,
  deps: { now: () => number; changed: (change: TranscriptChange) => void },
): Transcript {
  // What changes is nearly always at the end.
  const rowOf = (id: string) => record.rows.findLast((row) => row.entry.id === id);
  const write = (entry: Entry, kind: 'appended' | 'updated') => {
    const version = ++record.version;
    const row = { entry, version };
    if (kind === 'appended') record.rows.push(row);
    else record.rows[record.rows.findLastIndex((held) => held.entry.id === entry.id)] = row;
    deps.changed({ kind, entry, version });
    return entry;
  };

  // A process that was killed left its last message unfinished.
  for (const row of record.rows) if (row.entry.streaming) row.entry.streaming = false;

  return {
    record,
    append: (fields) =>
      write({ id: randomUUID(), timestampMs: deps.now(), ...fields, seq: ++record.lastSeq }, 'appended'),
    update(id, fields) {
      const held = rowOf(id)?.entry;
      return held && write({ ...held, ...fields, id, seq: held.seq }, 'updated');
    },
    remove(id) {
      const row = rowOf(id);
      if (!row) return;
      record.rows.splice(record.rows.indexOf(row), 1);
      const removal = { id, seq: row.entry.seq, version: ++record.version };
      record.removed.push(removal);
      deps.changed({ kind: 'removed', ...removal });
    },
    clear() {
      const version = record.version + 1;
      // Each generation counts its changes anew.
      Object.assign(record, { rows: [], removed: [], version: 1, generation: record.generation + 1 });
      deps.changed({ kind: 'cleared', version });
    },
    find: (id) => rowOf(id)?.entry,
    page({ limit, beforeSeq = Infinity }) {
      const entries = record.rows.map((row) => row.entry).filter((entry) => entry.seq < beforeSeq);
      const start = Math.max(0, entries.length - limit);
      return { entries: entries.slice(start), older: entries[start - 1] };
    },
  };
}
