// While a sandbox is set up, its paths are checked, filled and mounted one after the other. A confined command that ran
// on could swap a folder for a link between two of these steps, and get out through the new sandbox. So running
// commands are stopped until the new sandbox is ready, and no new sandbox gets its script before all of them are ready.
import type { ChildProcess } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';

const looks = createRetryPolicy({
  name: 'sandbox-first-process',
  mode: 'until-signal',
  initialDelayMs: 5,
  maxDelayMs: 5,
  keepEventLoopAliveDuringWaits: true,
});
const MOST_STOPPING_MS = 3000;
const MOST_ENDING_MS = 3000;

/** On macOS a sandbox works with names instead of mounts, so swapping a folder gains nothing. */
const IS_NEEDED = process.platform === 'linux';

const confined = new Set<number>();
const stopped = new Set<number>();
const layings = new Set<Promise<void>>();
/** The first process inside each sandbox, which ends after all others there. */
const firstInside = new WeakMap<ChildProcess, number>();

/** Stops all confined commands before `lay` runs, and lets them go on once its child is confined. */
export function whileOthersHoldStill(lay: () => ChildProcess): ChildProcess {
  if (!IS_NEEDED) return lay();
  try {
    if (layings.size === 0) stopAll();
    const child = lay();
    const { pid } = child;
    if (pid === undefined) return child;
    confined.add(pid);
    child.once('exit', () => confined.delete(pid));
    const laying = untilConfined(child, pid).finally(() => {
      layings.delete(laying);
      letGoOn();
    });
    layings.add(laying);
    return child;
  } finally {
    letGoOn();
  }
}

export async function untilAllAreConfined(): Promise<void> {
  while (layings.size > 0) await Promise.all(layings);
}

/**
 * The sandbox's process outside ends before those inside do, and each of them may still write for a moment. False if
 * one of them won't end.
 */
export function awaitEndInside(child: ChildProcess): boolean {
  const pid = firstInside.get(child);
  const startedAt = performance.now();
  while (pid !== undefined && isRunning(pid)) {
    if (performance.now() - startedAt > MOST_ENDING_MS) return false;
    pause();
  }
  return true;
}

function isRunning(pid: number): boolean {
  const state = attemptSync(() => stateOf(`/proc/${pid}`));
  return state.ok && !/[ZX]/.test(state.value);
}

const pause = () => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1);

function letGoOn(): void {
  if (layings.size > 0) return;
  for (const pid of stopped) attemptSync(() => process.kill(pid, 'SIGCONT'));
  stopped.clear();
}

function stopAll(): void {
  const startedAt = performance.now();
  const met = new Set<number>();
  for (let quietLooks = 0; confined.size > 0 && quietLooks < 2; ) {
    const looks = [...confined].map((pid) => stopBelow(pid, met));
    quietLooks = looks.every(Boolean) ? quietLooks + 1 : 0;
    if (performance.now() - startedAt > MOST_STOPPING_MS)
      throw new Error('Another confined command is running and could not be paused');
    pause();
  }
}

/**
 * True when this search found nothing running and nothing new. A process that ends during the search, or has just
 * ended, may have left a child where we had looked already.
 */
function stopBelow(pid: number, met: Set<number>): boolean {
  const looks = attemptSync(() => childrenOf(pid).map((child) => stopTree(child, met)));
  return looks.ok && looks.value.every(Boolean);
}

function stopTree(pid: number, met: Set<number>): boolean {
  // The sandbox's first process clears away processes that have ended. If it stopped before the others, these would
  // pile up.
  if (isSandboxProgram(pid)) return stopBelow(pid, met) && stop(pid, met);
  // Any other process has to stop before its children, or it would start more of them.
  const wasStill = stop(pid, met);
  return stopBelow(pid, met) && wasStill;
}

/** True when an earlier look had stopped it already. */
function stop(pid: number, met: Set<number>): boolean {
  const states = threadsOf(pid).map(stateOf).join('');
  const wasStill = met.has(pid) && !/[^VTtZX]/.test(states);
  met.add(pid);
  if (/[^TtZX]/.test(states)) {
    process.kill(pid, 'SIGSTOP');
    stopped.add(pid);
  }
  return wasStill;
}

/**
 * The system's letter for the thread's state, or V for a thread that waits for its stopped child of `vfork`, and will
 * stop before it runs on.
 */
function stateOf(thread: string): string {
  // The program's name comes first, and may hold anything.
  const [, state = ''] = /.*\) (.)/s.exec(readFileSync(`${thread}/stat`, 'latin1')) ?? [];
  return state === 'D' && /clone|fork/.test(readFileSync(`${thread}/wchan`, 'latin1')) ? 'V' : state;
}

/** Also settles when the child has ended. */
async function untilConfined(child: ChildProcess, pid: number): Promise<void> {
  while (child.exitCode === null && child.signalCode === null) {
    const look = attemptSync(() => hasStartedBelow(pid) && childrenOf(pid)[0]);
    if (look.ok && look.value) {
      firstInside.set(child, look.value);
      return;
    }
    await looks.schedule(1).elapsed;
  }
}

/** The sandbox's own program starts the command when all mounts are done. */
const hasStartedBelow = (pid: number): boolean =>
  childrenOf(pid).some(
    (child) => (isSandboxProgram(pid) && !isSandboxProgram(child)) || hasStartedBelow(child),
  );

const isSandboxProgram = (pid: number) =>
  basename(readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0')[0] ?? '') === 'bwrap';

const threadsOf = (pid: number) =>
  readdirSync(`/proc/${pid}/task`).map((thread) => `/proc/${pid}/task/${thread}`);

const childrenOf = (pid: number): number[] =>
  threadsOf(pid).flatMap((thread) =>
    readFileSync(`${thread}/children`, 'latin1').split(' ').filter(Boolean).map(Number),
  );
