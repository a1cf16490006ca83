// A path that was checked can be swapped for a link before it is used. So what counts here is the open descriptor:
// it must lie exactly where the check found the path, and all further work goes through it.
import { randomBytes } from 'node:crypto';
import { constants, type Dirent } from 'node:fs';
import {
  type FileHandle,
  lstat,
  mkdir,
  open,
  readdir,
  readlink,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises';
import { basename, dirname, join, relative, resolve } from 'node:path';
import process from 'node:process';
import { findSystemErrno, isMissingPathError } from '../../foundation/errors/errorCause.ts';
import {
  ConfinementError,
  confineToLocalExecRoot,
  isInside,
  isTerminalFile,
  leadsOutside,
  realLocationOf,
  terminalsFolderOf,
} from './confine.ts';

const IS_LINUX = process.platform === 'linux';
/** macOS can refuse a link in any part of a path. Node has no name for that flag. */
const O_NOFOLLOW_ANY = 0x2000_0000;
/** Without `O_NONBLOCK`, opening a named pipe waits for a writer. */
const READ_FLAGS =
  constants.O_RDONLY |
  constants.O_NONBLOCK |
  (process.platform === 'darwin' ? O_NOFOLLOW_ANY : constants.O_NOFOLLOW);

/** On Linux, a name that keeps leading to what was opened, whatever is renamed meanwhile. */
const pinnedName = (handle: FileHandle, location: string) =>
  IS_LINUX ? `/proc/self/fd/${handle.fd}` : location;

async function locate(root: string, path: string): Promise<{ realRoot: string; location: string }> {
  const resolved = await confineToLocalExecRoot(root, path);
  const [realRoot, location] = await Promise.all([realpath(root), realLocationOf(resolved)]);
  if (!isInside(realRoot, location)) throw leadsOutside(path);
  return { realRoot, location };
}

export interface FileBounds {
  root: string;
  /** The app's own data, out of reach even inside the root: it holds the credentials, and the consent itself. */
  privateFolders: readonly string[];
}

async function locateFile({ root, privateFolders }: FileBounds, path: string) {
  const { realRoot, location } = await locate(root, path);
  for (const folder of await Promise.all(privateFolders.map((one) => realLocationOf(one))))
    if (isInside(folder, location) && !isInside(folder, realRoot))
      throw new ConfinementError(`Path is in the app's own data folder and was refused: ${path}`);
  return { realRoot, location, passesLink: isLinked(root, path, realRoot, location) };
}

const isLinked = (root: string, path: string, realRoot: string, location: string) =>
  relative(realRoot, location) !== relative(root, resolve(root, path));

/**
 * The folder in which a command is to run. A link to another folder is refused: `rm -r build` must find only the
 * `build` that was meant, and an earlier command, though confined, could have left a link there.
 */
export async function requireWorkingFolder(root: string, path: string): Promise<string> {
  const { realRoot, location } = await locate(root, path);
  if (isLinked(root, path, realRoot, location))
    throw new ConfinementError(
      `The working folder is reached through a symlink to ${relative(realRoot, location)}; ask to work there: ${path}`,
    );
  const found = await stat(location).catch(() => undefined);
  if (!found?.isDirectory())
    throw new Error(
      `The command was not run: its working folder ${found ? 'is a file' : "doesn't exist"}: ${path}`,
    );
  return resolve(root, path);
}

async function openExactly(location: string, requested: string): Promise<FileHandle> {
  const handle = await open(location, READ_FLAGS);
  try {
    const actual = await (IS_LINUX ? readlink(pinnedName(handle, location)) : realpath(location));
    if (actual !== location) throw leadsOutside(requested);
    return handle;
  } catch (error) {
    await handle.close();
    throw error;
  }
}

/** Opens a regular file for reading. */
export async function openConfinedFile(bounds: FileBounds, path: string): Promise<FileHandle> {
  const { location, passesLink } = await locateFile(bounds, path);
  const handle = await openExactly(location, path);
  try {
    const stats = await handle.stat();
    if (!stats.isFile()) throw new Error(`Not a regular file: ${path}`);
    // A command's approval covers reading its output, so no file there may be a link to another.
    if ((passesLink || stats.nlink > 1) && isTerminalFile(terminalsFolderOf(bounds.root), path))
      throw new ConfinementError(`Path is a link in the terminals folder and was refused: ${path}`);
    return handle;
  } catch (error) {
    await handle.close();
    throw error;
  }
}

export async function listConfinedFolder(bounds: FileBounds, path: string): Promise<Dirent[]> {
  const { location } = await locateFile(bounds, path);
  await using folder = await openExactly(location, path);
  if (!(await folder.stat()).isDirectory()) throw new Error(`Not a folder: ${path}`);
  return await readdir(pinnedName(folder, location), { withFileTypes: true });
}

async function openOrMakeFolder(location: string, requested: string): Promise<FileHandle> {
  try {
    return await openExactly(location, requested);
  } catch (error) {
    if (!isMissingPathError(error)) throw error;
  }
  await using parent = await openOrMakeFolder(dirname(location), requested);
  await mkdir(join(pinnedName(parent, dirname(location)), basename(location))).catch((error: unknown) => {
    if (findSystemErrno(error) !== 'EEXIST') throw error;
  });
  return await openExactly(location, requested);
}

/** Opens a real path on which nothing is a link. With `O_CREAT`, missing folders are made. */
export async function openWithoutLinks(location: string, flags: number): Promise<FileHandle> {
  const openFolder = flags & constants.O_CREAT ? openOrMakeFolder : openExactly;
  await using folder = await openFolder(dirname(location), location);
  return await open(join(pinnedName(folder, dirname(location)), basename(location)), READ_FLAGS | flags);
}

export interface ConfinedWrite {
  path: string;
  bytes: Uint8Array | AsyncIterable<Uint8Array>;
  /** Whether to follow links that stay inside the root. */
  followsLinks: boolean;
  signal: AbortSignal;
}

/** Replaces the file whole or not at all, and so never writes through a hard link. Missing folders are made. */
export async function writeConfinedFile(
  bounds: FileBounds,
  { path, bytes, followsLinks, signal }: ConfinedWrite,
): Promise<void> {
  const { realRoot, location, passesLink } = await locateFile(bounds, path);
  if (passesLink && !followsLinks)
    throw new ConfinementError(
      `Path resolves through a symlink to ${relative(realRoot, location)}; ask to write that path: ${path}`,
    );
  if (location === realRoot) throw new Error(`Not a regular file: ${path}`);

  await using folder = await openOrMakeFolder(dirname(location), path);
  const pinned = pinnedName(folder, dirname(location));
  const target = join(pinned, basename(location));
  const replaced = await lstat(target).catch(() => undefined);
  if (replaced && !replaced.isFile()) throw new Error(`Not a regular file: ${path}`);
  const temporary = join(pinned, `.upload-${randomBytes(8).toString('hex')}`);
  try {
    await using file = await open(temporary, 'wx');
    if (replaced) await file.chmod(replaced.mode & 0o777);
    await writeFile(file, bytes, { signal });
    await file.sync();
    signal.throwIfAborted();
    await rename(temporary, target);
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}
