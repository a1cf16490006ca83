import type { ChildProcess } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { spawnPromise } from './runHelperProgram.ts';

/**
 * Everything that a command starts inherits this variable. It identifies processes that have left both their parent and
 * their session.
 */
export const COMMAND_ID_VARIABLE = 'MIVREN_COMMAND_ID';

const looks = createRetryPolicy({
  name: 'process-tree-end',
  mode: 'until-signal',
  initialDelayMs: 25,
  maxDelayMs: 25,
  keepEventLoopAliveDuringWaits: true,
});
/** Gives processes time to remove their lock files. */
const LOOKS_BEFORE_KILL = 20;
const MOST_LOOKS = 100;

interface ProcessEntry {
  pid: number;
  parent: number;
  /** The session on Linux, elsewhere the process group. */
  leader: number;
  isMarked: boolean;
}

export function killProcessGroup(child: ChildProcess): void {
  if (child.pid === undefined) return;
  if (!send(-child.pid, 'SIGKILL')) child.kill('SIGKILL');
}

/** Asks a detached child and everything that it started to end, kills what doesn't, and settles when they are gone. */
export async function endProcessTree(child: ChildProcess, commandId: string): Promise<void> {
  const root = child.pid;
  if (root === undefined) return;
  if (process.platform === 'win32') {
    await spawnPromise('taskkill', ['/pid', String(root), '/T', '/F']).catch(() => child.kill());
    return;
  }
  // Kept between looks, since the end of a parent cuts the trail to its children.
  let members = new Set(child.exitCode === null && child.signalCode === null ? [root] : []);
  for (let look = 0; look < MOST_LOOKS; look++) {
    const processes = await listProcesses(commandId).catch(() => undefined);
    if (!processes) return killProcessGroup(child);
    members = membersOf(processes, root, members);
    if (members.size === 0) return;
    if (look === 0) for (const pid of members) send(pid, 'SIGTERM');
    if (look >= LOOKS_BEFORE_KILL) for (const pid of [-root, ...members]) send(pid, 'SIGKILL');
    await looks.schedule(1).elapsed;
  }
}

const send = (pid: number, signal: NodeJS.Signals) => attemptSync(() => process.kill(pid, signal)).ok;

function membersOf(processes: ProcessEntry[], root: number, known: Set<number>): Set<number> {
  const members = new Set(
    processes
      .filter(({ pid, leader, isMarked }) => isMarked || leader === root || known.has(pid))
      .map(({ pid }) => pid),
  );
  const childrenOf = Map.groupBy(processes, ({ parent }) => parent);
  for (const member of members) for (const { pid } of childrenOf.get(member) ?? []) members.add(pid);
  return members;
}

async function listProcesses(commandId: string): Promise<ProcessEntry[]> {
  const mark = `${COMMAND_ID_VARIABLE}=${commandId}`;
  if (process.platform !== 'linux')
    return parseProcessListing(
      await spawnPromise('/bin/ps', ['-axEww', '-o', 'pid=,ppid=,pgid=,stat=,command=']),
      mark,
    );
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .flatMap((pid) => {
      const stat = readProcessFile(pid, 'stat');
      // The program's name comes before these fields, and may hold anything.
      const [state, parent, , session] = stat.slice(stat.lastIndexOf(')') + 2).split(' ');
      if (!state || state === 'Z') return [];
      return {
        pid: Number(pid),
        parent: Number(parent),
        leader: Number(session),
        isMarked: readProcessFile(pid, 'environ').includes(mark),
      };
    });
}

export const parseProcessListing = (listing: string, mark: string): ProcessEntry[] =>
  [...listing.matchAll(/^ *(\d+) +(\d+) +(\d+) +[^Z\s].*$/gm)].map(([line, pid, parent, group]) => ({
    pid: Number(pid),
    parent: Number(parent),
    leader: Number(group),
    isMarked: line.includes(mark),
  }));

/** Empty for a process that has ended or is somebody else's. */
function readProcessFile(pid: string, name: string): string {
  const read = attemptSync(() => readFileSync(`/proc/${pid}/${name}`, 'latin1'));
  return read.ok ? read.value : '';
}
