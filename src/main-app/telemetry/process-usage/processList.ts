import { readdir, readFile } from 'node:fs/promises';
import process from 'node:process';

/** One process at one moment. */
export interface ProcessRow {
  pid: number;
  parentPid: number;
  /** Since the process began. */
  cpuMs: number;
  memoryMb: number;
  /** The program's name, as far as the system keeps it. */
  command: string;
}

const TICK_MS = 10;
const MB = 1024 * 1024;

/** The given processes with all that they have started. Null where the system has no such list. */
export async function readProcessTree(roots: readonly number[]): Promise<ProcessRow[] | null> {
  if (process.platform !== 'linux') return null;
  const names = await readdir('/proc').catch(() => []);
  const stats = await Promise.all(
    names
      .filter((name) => /^\d+$/.test(name))
      // Most of them live on; one that is gone is left out.
      .map((pid) => readFile(`/proc/${pid}/stat`, 'utf8').catch(() => '')),
  );
  const all = stats.flatMap((stat) => readStat(stat) ?? []);
  const children = Map.groupBy(all, ({ parentPid }) => parentPid);
  const tree = new Map<number, ProcessRow & { pages: number }>();
  const add = (row: ProcessRow & { pages: number }) => {
    if (tree.has(row.pid)) return;
    tree.set(row.pid, row);
    children.get(row.pid)?.forEach(add);
  };
  all.filter(({ pid }) => roots.includes(pid)).forEach(add);
  const pageBytes = pageBytesOf(tree.get(process.pid)?.pages);
  return Array.from(tree.values(), ({ pages, ...row }) => ({ ...row, memoryMb: (pages * pageBytes) / MB }));
}

/** The name stands in brackets, and may hold blanks and brackets itself. */
function readStat(stat: string): (ProcessRow & { pages: number }) | undefined {
  const [, pid, command = '', rest = ''] = /^(\d+) \((.*)\) (.*)/s.exec(stat) ?? [];
  if (!pid) return undefined;
  const fields = rest.split(' ').map(Number);
  const [parentPid = 0, userTicks = 0, systemTicks = 0, pages = 0] = [1, 11, 12, 21].map((at) => fields[at]);
  return {
    pid: Number(pid),
    parentPid,
    command,
    cpuMs: (userTicks + systemTicks) * TICK_MS,
    memoryMb: 0,
    pages,
  };
}

/** The size of a memory page differs between computers, and is a power of two. */
const pageBytesOf = (ownPages: number | undefined) =>
  ownPages ? 2 ** Math.round(Math.log2(process.memoryUsage.rss() / ownPages)) : 4096;
