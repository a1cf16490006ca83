import { cpSync, existsSync, globSync, readFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { dirname, join, relative } from 'node:path';
import { root } from '../build/root.ts';

interface Description {
  version?: string;
  license?: string;
  /** The C libraries for which a package is built. */
  libc?: readonly string[];
  dependencies?: Record<string, string>;
  peerDependencies?: Record<string, string>;
  optionalDependencies?: Record<string, string>;
}

export const readJson = (folder: string): Description =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** The host only looks up its path, so no import in a bundle names it. */
const NAMED_ELSEWHERE = ['@napi-rs/keyring'];

/** The packages that the host's bundles load while they run. */
export function packagesNamedIn(hostFolder: string): string[] {
  const names = new Set(NAMED_ELSEWHERE);
  for (const file of globSync('**/*.js', { cwd: hostFolder }))
    for (const [, name] of readFileSync(join(hostFolder, file), 'utf8').matchAll(
      /\b(?:require|import)\("((?:@[\w.-]+\/)?[\w][\w.-]*)(?:\/[^"]*)?"\)/g,
    ))
      if (name && !builtinModules.includes(name)) names.add(name);
  return [...names];
}

/** The folders of these packages, and of all that they need in turn, as they are installed for this system. */
export function foldersOf(names: readonly string[], from = root, found = new Set<string>()): Set<string> {
  for (const name of names) {
    const folder = findPackage(name, from);
    // A missing one is for another system, or one that a package can do without.
    if (!folder || found.has(folder)) continue;
    const { dependencies, peerDependencies, optionalDependencies, libc } = readJson(folder);
    // Older versions of npm install the copies for every C library. The app's Node is built for one.
    if (libc && !libc.includes('glibc')) continue;
    found.add(folder);
    foldersOf(Object.keys({ ...dependencies, ...peerDependencies, ...optionalDependencies }), folder, found);
  }
  return found;
}

function findPackage(name: string, from: string): string | null {
  for (let folder = from; folder.startsWith(root); folder = dirname(folder)) {
    const candidate = join(folder, 'node_modules', name);
    if (existsSync(join(candidate, 'package.json'))) return candidate;
  }
  return null;
}

const NOT_RUN = /\.(?:map|md|ts|mts|cts|flow)$/;

export function copyPackages(folders: Iterable<string>, target: string): void {
  const isWanted = (path: string) => !NOT_RUN.test(path) || /licen[cs]e/i.test(path);
  for (const folder of folders)
    cpSync(folder, join(target, relative(root, folder)), {
      recursive: true,
      // Packages within it are listed by themselves, if anybody needs them.
      filter: (path) => isWanted(path) && relative(folder, path) !== 'node_modules',
    });
}
