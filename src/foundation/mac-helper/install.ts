import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, readFile, readlink, rename, rm } from 'node:fs/promises';
import { basename, dirname, join, relative } from 'node:path';
import { isMissingPathError } from '../errors/errorCause.ts';
import { SidecarError } from './helperErrors.ts';
import type { LocatedHelper } from './locate.ts';

async function listFiles(bundle: string) {
  const entries = await readdir(bundle, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => !entry.isDirectory())
    .map((entry) => ({
      path: relative(bundle, join(entry.parentPath, entry.name)),
      isLink: entry.isSymbolicLink(),
    }))
    .sort((a, b) => (a.path < b.path ? -1 : 1));
}

async function areBundlesEqual(one: string, other: string): Promise<boolean> {
  try {
    const files = await listFiles(one);
    if (JSON.stringify(files) !== JSON.stringify(await listFiles(other))) return false;
    for (const { path, isLink } of files) {
      const read = (bundle: string) =>
        isLink ? readlink(join(bundle, path), 'buffer') : readFile(join(bundle, path));
      if (!(await read(one)).equals(await read(other))) return false;
    }
    return true;
  } catch (error) {
    if (isMissingPathError(error)) return false;
    throw error;
  }
}

async function installBundle(source: string, target: string): Promise<void> {
  if (await areBundlesEqual(source, target)) return;
  await mkdir(dirname(target), { recursive: true });
  const staging = await mkdtemp(join(dirname(target), '.install-'));
  const outgoing = `${target}.outgoing-${randomUUID()}`;
  try {
    const copy = join(staging, basename(target));
    await cp(source, copy, { recursive: true, verbatimSymlinks: true });
    if (await areBundlesEqual(source, target)) return;
    await rename(target, outgoing).catch((error: unknown) => {
      if (!isMissingPathError(error)) throw error;
    });
    await rename(copy, target).catch(async (error: unknown) => {
      // Host and daemon may install at the same moment.
      if (!(await areBundlesEqual(source, target))) throw error;
    });
  } finally {
    await Promise.allSettled([outgoing, staging].map((path) => rm(path, { recursive: true, force: true })));
  }
}

const installed = new Set<string>();
const installing = new Map<string, Promise<void>>();

/** Answers with the bundle to launch. */
export async function installMacHelper(
  { bundlePath, needsInstall }: LocatedHelper,
  installDir?: string,
): Promise<string> {
  if (!needsInstall) return bundlePath;
  if (!installDir) throw new SidecarError('sidecar_install_dir_missing');
  const target = join(installDir, basename(bundlePath));
  const pair = JSON.stringify([bundlePath, installDir]);
  if (installed.has(pair) && existsSync(target)) return target;
  const running =
    installing.get(pair) ?? installBundle(bundlePath, target).finally(() => installing.delete(pair));
  installing.set(pair, running);
  await running.catch((cause: unknown) => {
    throw new SidecarError('sidecar_install_failed', { cause });
  });
  installed.add(pair);
  return target;
}
