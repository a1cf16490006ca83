import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { build } from 'vite';
import { buildFolder, root } from '../../scripts/build/root.ts';
import { scriptImports } from '../../scripts/build/scriptImports.ts';

/** Bundles a host of its own, as the app's is, so that a test can start and kill it. */
export async function buildProgram(entry: string): Promise<string> {
  const outDir = join(buildFolder, 'programs', entry.replaceAll(/\W/g, '-'));
  await build({
    root,
    configFile: false,
    logLevel: 'warn',
    plugins: [scriptImports()],
    build: {
      ssr: true,
      target: 'node26',
      outDir,
      emptyOutDir: true,
      minify: false,
      rollupOptions: {
        input: join(root, entry),
        external: [/^node:/, /^[^./\0]/],
        output: { format: 'esm', entryFileNames: 'program.mjs' },
      },
    },
  });
  return join(outDir, 'program.mjs');
}

export interface FamilyMember {
  id: number;
  command: string;
}

export interface RunningProgram {
  process: ChildProcess;
  dataFolder: string;
  /** Each line that it has printed, as data. */
  told: unknown[];
  /** Waits until it has printed so many lines of this kind, and gives the last. */
  hear(line: string | ((line: unknown) => boolean), times?: number): Promise<unknown>;
  /** For the plain host: runs a script in its page. */
  run<T>(script: string): Promise<T>;
  exit: Promise<number | null>;
  /** Every process that came of this program and still runs. */
  family(): FamilyMember[];
  clean(): Promise<void>;
}

export const makeDataFolder = () => mkdtempSync(join(tmpdir(), 'tamb-data-'));

export function startProgram(
  file: string,
  args: string[],
  env: NodeJS.ProcessEnv = {},
  dataFolder = makeDataFolder(),
): RunningProgram {
  const process = spawn(globalThis.process.execPath, [file, ...args], {
    cwd: root,
    env: { ...globalThis.process.env, TAMB_DEV_DATA_DIR: dataFolder, ...env },
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  const told: unknown[] = [];
  const watchers = new Set<() => void>();
  createInterface({ input: process.stdout }).on('line', (line) => {
    told.push(JSON.parse(line));
    for (const watch of watchers) watch();
  });
  let lastRun = 0;
  const hear: RunningProgram['hear'] = (wanted, times = 1) =>
    new Promise((resolve) => {
      const isWanted = (line: unknown) => (typeof wanted === 'string' ? line === wanted : wanted(line));
      const watch = () => {
        const found = told.filter(isWanted);
        if (found.length < times) return;
        watchers.delete(watch);
        resolve(found[times - 1]);
      };
      watchers.add(watch);
      watch();
    });
  const exit = once(process, 'exit').then(([code]) => code as number | null);
  const family = () => familyOf(dataFolder);

  return {
    process,
    dataFolder,
    told,
    exit,
    family,
    hear,
    async run<T>(script: string) {
      const run = ++lastRun;
      process.stdin.write(`${JSON.stringify({ run, script })}\n`);
      const isAnswer = (line: unknown) => typeof line === 'object' && (line as { run?: number }).run === run;
      return ((await hear(isAnswer)) as { result: T }).result;
    },
    async clean() {
      process.kill('SIGKILL');
      await exit;
      for (const { id } of family()) endProcess(id);
      rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** All processes that know this data folder. */
export function familyOf(dataFolder: string): FamilyMember[] {
  return readdirSync('/proc').flatMap((id) => {
    if (!/^\d+$/.test(id)) return [];
    try {
      // The browser writes over the settings of some processes, whose command then still tells.
      const [settings, command] = ['environ', 'cmdline'].map((file) =>
        readFileSync(`/proc/${id}/${file}`, 'utf8'),
      );
      return `${settings}${command}`.includes(dataFolder) ? [{ id: Number(id), command: command! }] : [];
    } catch {
      // It has just ended.
      return [];
    }
  });
}

export function endProcess(id: number): void {
  try {
    process.kill(id, 'SIGKILL');
  } catch {
    // It was faster.
  }
}
