import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isProcessAlive } from '../../src/foundation/system/processAlive.ts';
import { buildFolder } from './root.ts';
import type { Stamp } from './stamp.ts';

/**
 * Each state of the sources gets a folder of its own, which appears whole and never changes: an app loads its files
 * one by one, also long after its start. A process that was given a folder holds it until it ends, by a file named
 * "PID FOLDER". Of the folders that nobody holds, only the newest stay.
 */
const holdsFolder = join(buildFolder, 'holds');
const KEPT = 3;

/** Gives the folder with the result, and builds it first unless somebody has. */
export async function buildOnce(
  kind: string,
  stamp: Stamp,
  buildInto: (folder: string) => Promise<void>,
): Promise<string> {
  const name = `${kind}-${stamp.text.slice(0, 16)}`;
  const folder = hold(name);
  if (existsSync(folder)) return folder;
  const unfinished = hold(`${name}.${process.pid}`);
  try {
    await buildInto(unfinished);
    renameSync(unfinished, folder);
  } catch (error) {
    rmSync(unfinished, { recursive: true, force: true });
    // Another process may have been faster with the same sources.
    if (!existsSync(folder)) throw error;
  }
  removeOld(kind);
  return folder;
}

/** The newest folder of a kind, whatever its sources were. */
export function lastBuilt(kind: string): string | null {
  const name = newestFirst(kind).find((one) => !one.includes('.'));
  return name ? hold(name) : null;
}

function hold(name: string): string {
  mkdirSync(holdsFolder, { recursive: true });
  writeFileSync(join(holdsFolder, `${process.pid} ${name}`), '');
  return join(buildFolder, name);
}

function newestFirst(kind: string): string[] {
  const timeOf = (name: string) => statSync(join(buildFolder, name), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const names = existsSync(buildFolder) ? readdirSync(buildFolder) : [];
  return names
    .filter((name) => name.startsWith(`${kind}-`))
    .sort((one, other) => timeOf(other) - timeOf(one));
}

function removeOld(kind: string): void {
  const old = newestFirst(kind).slice(KEPT);
  const held = new Set<string>();
  for (const file of readdirSync(holdsFolder)) {
    const [id, name = ''] = file.split(' ');
    if (isProcessAlive(Number(id))) held.add(name);
    else rmSync(join(holdsFolder, file), { force: true });
  }
  // Another process may be removing the same ones.
  const removal = { recursive: true, force: true, maxRetries: 5 };
  for (const name of old) if (!held.has(name)) rmSync(join(buildFolder, name), removal);
}
