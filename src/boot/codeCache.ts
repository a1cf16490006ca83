import { promises as files, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Attempt, attemptSync } from '../foundation/attemptSync.ts';
import { type Clock, realClock } from '../foundation/clock.ts';
import { writeFileAtomic, writeTempTargetOf } from '../foundation/durable/atomicWrite.ts';

/** Beside the bundles' own caches lies a folder for all that they load. */
const MODULES = 'modules';

const KEPT_OTHERS = 2;
const TEMPORARY_LIFE_MS = 24 * 60 * 60 * 1000;

/**
 * Names a bundle of one build. The engine doesn't notice a changed source of equal length, so the name includes the
 * build.
 */
export interface CacheKey {
  bundleName: string;
  buildId: string;
}

const fileNameOf = ({ bundleName, buildId }: CacheKey) => `${bundleName}-${buildId}.cache`;

export const modulesFolderOf = (folder: string, buildId: string) =>
  join(folder, fileNameOf({ bundleName: MODULES, buildId }));

const isCacheOf = (bundleName: string, name: string) =>
  name.startsWith(`${bundleName}-`) && /^[0-9a-f]+\.cache$/.test(name.slice(bundleName.length + 1));

export const readCodeCache = (folder: string, key: CacheKey): Attempt<Buffer> =>
  attemptSync(() => readFileSync(join(folder, fileNameOf(key))));

export async function writeCodeCache(folder: string, key: CacheKey, data: Uint8Array): Promise<void> {
  await files.mkdir(folder, { recursive: true });
  await writeFileAtomic(join(folder, fileNameOf(key)), data);
  await pruneCodeCache(folder, key.bundleName, fileNameOf(key));
  await pruneCodeCache(folder, MODULES, fileNameOf({ ...key, bundleName: MODULES }));
}

/** Keeps the present file and a few newer ones, since people go back and forth between versions. */
async function pruneCodeCache(
  folder: string,
  bundleName: string,
  currentName: string,
  clock: Pick<Clock, 'now'> = realClock,
): Promise<void> {
  const now = clock.now();
  const names = (await files.readdir(folder)).filter((name) => name !== currentName);
  const changedAt = (name: string, unknown: number) =>
    files.stat(join(folder, name)).then(
      ({ mtimeMs }) => mtimeMs,
      () => unknown,
    );
  const withTimes = (chosen: string[], unknown: number) =>
    Promise.all(chosen.map(async (name) => ({ name, at: await changedAt(name, unknown) })));

  const caches = await withTimes(
    names.filter((name) => isCacheOf(bundleName, name)),
    0,
  );
  const temporaries = await withTimes(
    names.filter((name) => isCacheOf(bundleName, writeTempTargetOf(name) ?? '')),
    now,
  );
  const outdated = [
    ...caches.sort((one, other) => other.at - one.at).slice(KEPT_OTHERS),
    ...temporaries.filter(({ at }) => now - at > TEMPORARY_LIFE_MS),
  ];
  await Promise.all(
    outdated.map(({ name }) => files.rm(join(folder, name), { recursive: true, force: true })),
  );
}
