import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { basename, join } from 'node:path';
import { createInterface } from 'node:readline';
import { build } from 'vite';
import { buildOnce } from '../../scripts/build/buildOnce.ts';
import { root } from '../../scripts/build/root.ts';
import { scriptImports } from '../../scripts/build/scriptImports.ts';
import { stampOf } from '../../scripts/build/stamp.ts';
import { spawnAttached } from '../../scripts/system/spawnAttached.ts';
import { type AppLog, createAppLog } from './appLog.ts';
import { crash, type FamilyMember, familyOf, makeDataFolder, removeDataFolder } from './processes.ts';

/** Bundles a small host from `e2e/runtime/`, which tries the desktop runtime without the app. */
export async function buildProgram(entry: string): Promise<string> {
  const stamp = stampOf(['src', 'e2e/runtime', 'scripts/build', 'package-lock.json']);
  const folder = await buildOnce(basename(entry, '.ts'), stamp, async (outDir) => {
    await build({
      root,
      configFile: false,
      logLevel: 'warn',
      plugins: [scriptImports()],
      build: {
        ssr: true,
        target: 'node26',
        outDir,
        minify: false,
        rollupOptions: {
          input: join(root, entry),
          external: [/^node:/, /^[^./\0]/],
          output: { format: 'esm', entryFileNames: 'program.mjs' },
        },
      },
    });
  });
  return join(folder, 'program.mjs');
}

export interface RunningProgram {
  process: ChildProcess;
  dataFolder: string;
  /** Each line that it has printed, as data. */
  told: unknown[];
  /** Waits until it has printed `times` lines of this kind, and gives the last. Rejects if it ends before that. */
  hear(line: string | ((line: unknown) => boolean), times?: number): Promise<unknown>;
  /** For the plain host: runs a script in its page. */
  run<T>(script: string): Promise<T>;
  exit: Promise<number | null>;
  /** Every process of this program that still runs. */
  family(): FamilyMember[];
  crash(command: RegExp): void;
  log: AppLog;
  clean(): Promise<void>;
}

export function startProgram(
  file: string,
  args: string[],
  env: NodeJS.ProcessEnv = {},
  dataFolder = makeDataFolder(),
): RunningProgram {
  const process = spawnAttached(globalThis.process.execPath, [file, ...args], {
    cwd: root,
    env: { ...globalThis.process.env, TAMB_DEV_DATA_DIR: dataFolder, TMPDIR: dataFolder, ...env },
    stdio: ['pipe', 'pipe', 'pipe'],
  });
  const log = createAppLog();
  createInterface(process.stderr!).on('line', (line) => log.add('host', line));
  const told: unknown[] = [];
  const watchers = new Set<() => void>();
  const output = createInterface(process.stdout!);
  output.on('line', (line) => {
    log.add('told', line);
    told.push(JSON.parse(line));
    for (const watch of watchers) watch();
  });
  let hasEnded = false;
  output.once('close', () => {
    hasEnded = true;
    for (const watch of watchers) watch();
  });
  let lastRun = 0;
  const hear: RunningProgram['hear'] = (wanted, times = 1) =>
    new Promise((resolve, reject) => {
      const isWanted = (line: unknown) => (typeof wanted === 'string' ? line === wanted : wanted(line));
      const watch = () => {
        const found = told.filter(isWanted);
        if (found.length < times && !hasEnded) return;
        watchers.delete(watch);
        if (found.length >= times) resolve(found[times - 1]);
        else reject(new Error('The program ended before it printed the expected line. See its log.'));
      };
      watchers.add(watch);
      watch();
    });
  const exit = once(process, 'exit').then(([code]) => code as number | null);

  return {
    process,
    dataFolder,
    told,
    exit,
    log,
    family: () => familyOf(dataFolder),
    crash: (command) => crash(dataFolder, command),
    hear,
    async run<T>(script: string) {
      const run = ++lastRun;
      process.stdin!.write(`${JSON.stringify({ run, script })}\n`);
      const isAnswer = (line: unknown) => typeof line === 'object' && (line as { run?: number }).run === run;
      return ((await hear(isAnswer)) as { result: T }).result;
    },
    async clean() {
      process.kill('SIGKILL');
      await exit;
      removeDataFolder(dataFolder);
    },
  };
}
