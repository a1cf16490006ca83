import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildFolder, root } from './root.ts';

/** The state of some sources, so that a build runs only when one of them changed. */
export interface Stamp {
  text: string;
}

/** Tests and docs are in no build, and the theme's tokens are written by one. */
const NO_SOURCE = /(\.test\.tsx?|\.md|theme[\\/]tokens\.css)$/;

/** Sizes and times tell a change apart in a few milliseconds, where reading every file would take a second. */
export function stampOf(sources: string[]): Stamp {
  const hash = createHash('sha256');
  const add = (path: string) => {
    // An editor may be moving files just now.
    const stat = statSync(path, { throwIfNoEntry: false });
    if (!stat || NO_SOURCE.test(path)) return;
    if (!stat.isDirectory()) return void hash.update(`${path}:${stat.size}:${stat.mtimeMs}\n`);
    for (const name of readdirSync(path).sort()) add(join(path, name));
  };
  for (const source of sources) add(join(root, source));
  return { text: hash.digest('hex') };
}

const fileOf = (name: string) => join(buildFolder, `${name}.stamp`);

export function isUpToDate(name: string, stamp: Stamp, output: string): boolean {
  const file = fileOf(name);
  return existsSync(output) && existsSync(file) && readFileSync(file, 'utf8') === stamp.text;
}

export function keepStamp(name: string, stamp: Stamp): void {
  mkdirSync(buildFolder, { recursive: true });
  writeFileSync(fileOf(name), stamp.text);
}
