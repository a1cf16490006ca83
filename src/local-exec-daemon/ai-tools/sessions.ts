import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { listFolder } from './configFiles.ts';
import type { SessionSummary } from './setup.ts';

const MAX_SESSION_FILES = 2000;

/** Later names come first: folders are named by date, so the cap cuts off the oldest. */
async function* sessionFiles(folder: string, depth: number): AsyncGenerator<string> {
  for (const entry of (await listFolder(folder)).reverse()) {
    const path = join(folder, entry.name);
    if (entry.isFile() && entry.name.endsWith('.jsonl')) yield path;
    else if (entry.isDirectory() && depth > 1) yield* sessionFiles(path, depth - 1);
  }
}

/** The folder's own files are at depth 1. */
export async function countSessions(folder: string, maxDepth: number): Promise<SessionSummary> {
  const summary: SessionSummary = { count: 0 };
  for await (const path of sessionFiles(folder, maxDepth)) {
    const stats = await stat(path).catch(() => undefined);
    if (!stats) continue;
    summary.lastActiveAtMs = Math.max(summary.lastActiveAtMs ?? 0, Math.floor(stats.mtimeMs));
    if (++summary.count === MAX_SESSION_FILES) break;
  }
  return summary;
}
