import { appendFile, mkdir, open, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { removeLeftovers } from '../../foundation/durable/leftovers.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { type ReliabilityRow, readRowLine } from './rows.ts';

export type DiskFailure = (operation: string, error: unknown) => void;

/** Rows on their way to the service. They lie on disk first, since the next thing that happens may be a crash. */
export interface SkevReliabilityOutbox {
  append(row: ReliabilityRow): Promise<void>;
  /** The rows still worth sending, oldest first. All others are removed from the file. */
  pending(nowMs: number, maxAgeMs: number): Promise<ReliabilityRow[]>;
  /** False when the rows are still there. */
  remove(rowIds: ReadonlySet<string>): Promise<boolean>;
  /** Resolves once everything handed over is written. */
  settled(): Promise<void>;
}

/** Only the newest rows are kept. More would say nothing new. */
const MOST_ROWS = 500;

export function openReliabilityOutbox(
  path: string,
  { onFailure, nowMs }: { onFailure: DiskFailure; nowMs: number },
): SkevReliabilityOutbox {
  // A row that is written between a read and a rewrite would be lost, so all take turns.
  const turns = createTaskQueue();
  const attempt = async <T>(operation: string, work: () => Promise<T>): Promise<T | undefined> => {
    try {
      return await work();
    } catch (error) {
      onFailure(operation, error);
      return undefined;
    }
  };
  /** Undefined when the file can't be read. */
  const readLines = () =>
    attempt('outbox read', async () => {
      try {
        return (await readFile(path, 'utf8')).split('\n').filter(Boolean);
      } catch (error) {
        if (isMissingPathError(error)) return [];
        throw error;
      }
    });
  const rewrite = async (rows: readonly ReliabilityRow[]) =>
    (await attempt('outbox rewrite', async () => {
      await writeFileAtomic(path, rows.map(lineOf).join(''), { mode: 0o600 });
      return true;
    })) ?? false;

  void turns.run(async () => {
    removeLeftovers(path, nowMs);
    await attempt('outbox prepare', () => mkdir(dirname(path), { recursive: true, mode: 0o700 }));
    if (await isTorn(path)) await attempt('outbox append', () => appendFile(path, '\n'));
  });

  return {
    append: (row) =>
      turns.run(async () => {
        await attempt('outbox append', () => appendFile(path, lineOf(row), { mode: 0o600 }));
      }),
    pending: (now, maxAgeMs) =>
      turns.run(async () => {
        const lines = await readLines();
        if (!lines) return [];
        const kept = lines
          .map(readRowLine)
          .filter((row) => row !== undefined && now - row.timestampMs <= maxAgeMs)
          .slice(-MOST_ROWS) as ReliabilityRow[];
        if (kept.length < lines.length) await rewrite(kept);
        return kept;
      }),
    remove: (rowIds) =>
      turns.run(async () => {
        const lines = await readLines();
        if (!lines) return false;
        const rows = lines.map(readRowLine).filter((row) => row !== undefined);
        return rewrite(rows.filter(({ metadata }) => !rowIds.has(rowIdOf(metadata))));
      }),
    settled: turns.settled,
  };
}

export const rowIdOf = (metadata: ReliabilityRow['metadata']): string => metadata.skev_row_id ?? '';

const lineOf = (row: ReliabilityRow) => `${JSON.stringify(row)}\n`;

/** Whether a killed process has left half a line at the end. */
async function isTorn(path: string): Promise<boolean> {
  const file = await open(path, 'r').catch(() => null);
  if (!file) return false;
  try {
    const { size } = await file.stat();
    if (size === 0) return false;
    const { buffer } = await file.read(Buffer.alloc(1), 0, 1, size - 1);
    return buffer[0] !== 0x0a;
  } catch {
    return false;
  } finally {
    await file.close();
  }
}
