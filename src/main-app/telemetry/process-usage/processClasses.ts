import type { PROCESS_CLASSES } from '../../../main-core/reliability/signals.ts';
import type { ProcessRow } from './processList.ts';

export type ProcessClass = (typeof PROCESS_CLASSES)[number];

export interface ClassifierOptions {
  mainPid: number;
  /** The processes whose kind the desktop runtime knows. */
  readAppMetrics(): Promise<ReadonlyMap<number, ProcessClass>>;
  /** Processes whose descendants aren't the app's own work, such as what a Bot runs. */
  readForeignRoots(): readonly number[];
}

/** A new process may not be listed yet. After this many tries, it never will be. */
const MOST_MISSES = 3;

/** Tells what each process of a sample is there for. */
export function createProcessClassifier(
  options: ClassifierOptions,
): (rows: readonly ProcessRow[]) => Promise<Map<number, ProcessClass>> {
  const { mainPid, readAppMetrics, readForeignRoots } = options;
  const known = new Map<number, ProcessClass>();
  const misses = new Map<number, number>();

  return async (rows) => {
    const byPid = new Map(rows.map((row) => [row.pid, row]));
    // Node names its processes itself, so a file's name would tell nothing.
    const ownCommand = byPid.get(mainPid)?.command;
    const looksOurs = (command: string) => command === ownCommand || /^chrom|^chrome/.test(command);
    for (const seen of [known, misses]) for (const pid of seen.keys()) if (!byPid.has(pid)) seen.delete(pid);

    const unknown = rows.filter(
      ({ pid }) => pid !== mainPid && !known.has(pid) && (misses.get(pid) ?? 0) < MOST_MISSES,
    );
    const metrics = unknown.length > 0 ? await readAppMetrics() : new Map<number, ProcessClass>();
    for (const { pid } of unknown) {
      const found = metrics.get(pid);
      if (found) {
        known.set(pid, found);
        misses.delete(pid);
      } else misses.set(pid, (misses.get(pid) ?? 0) + 1);
    }

    const roots = new Set([mainPid, ...readForeignRoots()]);
    const firstRootOf = (row: ProcessRow): number | undefined => {
      const seen = new Set<number>();
      for (let at: ProcessRow | undefined = row; at && !seen.has(at.pid); at = byPid.get(at.parentPid)) {
        if (roots.has(at.pid)) return at.pid;
        seen.add(at.pid);
      }
      return undefined;
    };
    const classOf = (row: ProcessRow): ProcessClass => {
      if (row.pid === mainPid) return 'main';
      const found = known.get(row.pid);
      if (found) return found;
      const root = firstRootOf(row);
      const isOurs = root === mainPid || (root === undefined && row.command === ownCommand);
      return isOurs && looksOurs(row.command) ? 'helper' : 'child';
    };
    return new Map(rows.map((row) => [row.pid, classOf(row)]));
  };
}
