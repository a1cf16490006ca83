import { readFileSync } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { type Attempt, attemptSync } from '../foundation/attemptSync.ts';
import { writeFileAtomic } from '../foundation/durable/atomicWrite.ts';

const KEPT_OTHERS = 2;

/** Compiled code has a folder for each build: the engine doesn't notice a changed source of equal length. */
export const codeFolderOf = (cacheDir: string, buildId: string) => join(cacheDir, buildId);

const fileOf = (codeFolder: string, path: string) => join(codeFolder, `${basename(path)}.cache`);

export const readCode = (codeFolder: string, path: string): Attempt<Buffer> =>
  attemptSync(() => readFileSync(fileOf(codeFolder, path)));

export async function writeCode(codeFolder: string, code: ReadonlyMap<string, Uint8Array>): Promise<void> {
  await mkdir(codeFolder, { recursive: true });
  for (const [path, data] of code) await writeFileAtomic(fileOf(codeFolder, path), data);
}

/** Keeps the present build's and that of a few newer ones, since people go back and forth between versions. */
export async function pruneCode(cacheDir: string, buildId: string): Promise<void> {
  const others = (await readdir(cacheDir)).filter((name) => name !== buildId);
  const changes = await Promise.all(
    others.map(async (name) => {
      const path = join(cacheDir, name);
      const { mtimeMs } = await stat(path);
      return { path, mtimeMs };
    }),
  );
  const outdated = changes.sort((one, other) => other.mtimeMs - one.mtimeMs).slice(KEPT_OTHERS);
  await Promise.all(outdated.map(({ path }) => rm(path, { recursive: true, force: true })));
}
