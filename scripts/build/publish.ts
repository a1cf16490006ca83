import { copyFileSync, lstatSync, mkdirSync, readdirSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { buildFolder, root } from './root.ts';

const PREFIX = 'app-';
const KEPT = 12;

/**
 * Every build gets a folder of its own, and `build/host` and `build/pages` lead to the newest. An app loads its files
 * one by one, also long after its start, and must find all of them as they were.
 */
export function makeFolder(): string {
  const folder = join(buildFolder, `${PREFIX}${Date.now()}-${process.pid}`);
  mkdirSync(folder, { recursive: true });
  // The app looks for its own description above what was built.
  copyFileSync(join(root, 'package.json'), join(buildFolder, 'package.json'));
  return folder;
}

export function publish(folder: string, names: readonly string[]): void {
  for (const name of names) {
    const link = join(buildFolder, name);
    const next = `${link}-${process.pid}`;
    symlinkSync(join(basename(folder), name), next);
    if (lstatSync(link, { throwIfNoEntry: false })?.isDirectory()) rmSync(link, { recursive: true });
    renameSync(next, link);
  }
  const builds = readdirSync(buildFolder).filter((name) => name.startsWith(PREFIX));
  for (const old of builds.sort().slice(0, -KEPT))
    rmSync(join(buildFolder, old), { recursive: true, force: true });
}
