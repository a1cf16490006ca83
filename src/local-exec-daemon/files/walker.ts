import { existsSync } from 'node:fs';
import { delimiter, isAbsolute, join, resolve } from 'node:path';
import process from 'node:process';
import { createInterface } from 'node:readline';
import type { RequestContext } from '../exec/context.ts';
import { INSECURE_NONE, type SandboxPolicy } from '../sandbox/sandboxPolicy.ts';
import { spawnCommand } from '../sandbox/spawnCommand.ts';
import { confineToLocalExecRoot, isInside } from './confine.ts';
import { plainWalk, type WalkOptions } from './plainWalk.ts';

const TIME_LIMIT_MS = 25_000;
const THREADS = 4;
const MAX_STDERR_LENGTH = 4000;

export interface ListingOptions extends WalkOptions {
  caseSensitive?: boolean;
  mivrenIgnoreFiles?: readonly string[];
  sandboxPolicy?: SandboxPolicy;
  noIgnoreVcs?: boolean;
  source?: string;
  /** The app's own data. Not even its file names are listed. */
  privateFolders?: readonly string[];
}

export interface Listing {
  lines: AsyncIterable<string>;
  /** Settles once `lines` has ended. */
  didTimeout: Promise<boolean>;
}

const findWalker = () =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .filter((folder) => isAbsolute(folder))
    .map((folder) => join(folder, process.platform === 'win32' ? 'rg.exe' : 'rg'))
    .find((path) => existsSync(path));

function argumentsOf(options: ListingOptions): string[] {
  const { searchPaths = [], includeGlobs = [], excludeGlobs = [], mivrenIgnoreFiles = [] } = options;
  return [
    ...'--files --hidden --no-require-git --no-config --color=never'.split(' '),
    '--threads',
    String(THREADS),
    ...(options.followSymlinks ? ['--follow'] : []),
    ...(options.noIgnoreVcs ? ['--no-ignore-vcs'] : []),
    ...(options.caseSensitive ? ['--case-sensitive'] : []),
    ...[...includeGlobs, ...excludeGlobs.map((glob) => `!${glob}`)].flatMap((glob) => ['--iglob', glob]),
    ...mivrenIgnoreFiles.filter((file) => existsSync(file)).flatMap((file) => ['--ignore-file', file]),
    ...(searchPaths.length > 0 ? ['--', ...searchPaths] : []),
  ];
}

async function* runWalker(
  walker: string,
  options: ListingOptions,
  signal: AbortSignal,
): AsyncGenerator<string> {
  const { root, sandboxPolicy = INSECURE_NONE } = options;
  const child = spawnCommand(walker, argumentsOf(options), { cwd: root }, sandboxPolicy, signal);
  let stderr = '';
  child.stdin?.end();
  child.stderr
    ?.setEncoding('utf8')
    .on('data', (text: string) => (stderr = (stderr + text).slice(0, MAX_STDERR_LENGTH)));
  const exit = new Promise<number | null>((resolve) =>
    child.once('close', resolve).once('error', () => resolve(null)),
  );
  let isEmpty = true;
  try {
    for await (const line of child.stdout ? createInterface({ input: child.stdout, signal }) : []) {
      isEmpty = false;
      yield line;
    }
    if (!isEmpty || signal.aborted) return;
    const code = await exit;
    if (code !== 0 && code !== 1)
      throw new Error(
        `Ripgrep failed (exit ${code}) with no results${stderr.trim() && `: ${stderr.trim()}`}`,
      );
  } finally {
    child.kill('SIGKILL');
  }
}

/** The files below the root, as they are found. */
export function listFilesWithWalker(context: RequestContext, options: ListingOptions): Listing {
  const { root, searchPaths = [], source = 'ripwalk', sandboxPolicy = INSECURE_NONE } = options;
  const { privateFolders = [] } = options;
  const didTimeout = Promise.withResolvers<boolean>();

  async function* lines() {
    const signal = AbortSignal.any([context.signal, AbortSignal.timeout(TIME_LIMIT_MS)]);
    try {
      await Promise.all(searchPaths.map((path) => confineToLocalExecRoot(root, path)));
      if (signal.aborted) return;
      context.instruments.count('file_listing', {
        source,
        mode: 'files',
        patternLength: '0',
        hasPath: 'true',
        includeGlobCount: String(options.includeGlobs?.length ?? 0),
        excludeGlobCount: String(options.excludeGlobs?.length ?? 0),
        sandboxPolicyType: sandboxPolicy.type,
      });
      const walker = findWalker();
      for await (const line of walker ? runWalker(walker, options, signal) : plainWalk(options, signal)) {
        if (signal.aborted) return;
        if (!privateFolders.some((folder) => isInside(folder, resolve(root, line)))) yield line;
      }
    } finally {
      didTimeout.resolve(signal.aborted);
    }
  }
  return { lines: lines(), didTimeout: didTimeout.promise };
}
