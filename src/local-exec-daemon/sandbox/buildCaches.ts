import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

const CACHE_FOLDERS = {
  NPM_CONFIG_CACHE: 'npm',
  PNPM_STORE_PATH: 'pnpm-store',
  GOCACHE: 'go-build',
  GOMODCACHE: 'go-mod',
  CARGO_TARGET_DIR: 'cargo-target',
  PIP_CACHE_DIR: 'pip',
  UV_CACHE_DIR: 'uv',
  BUN_INSTALL_CACHE_DIR: 'bun',
  YARN_CACHE_FOLDER: 'yarn',
  npm_config_devdir: 'node-gyp',
  PLAYWRIGHT_BROWSERS_PATH: 'playwright',
  PUPPETEER_CACHE_DIR: 'puppeteer',
  TURBO_CACHE_DIR: 'turbo',
  GRADLE_USER_HOME: 'gradle',
  CONDA_PKGS_DIRS: 'conda',
  POETRY_CACHE_DIR: 'poetry',
  GEM_SPEC_CACHE: 'gem-specs',
  BUNDLE_PATH: 'bundle',
  COMPOSER_HOME: 'composer',
  HOMEBREW_CACHE: 'homebrew',
  CYPRESS_CACHE_FOLDER: 'cypress',
  NX_CACHE_DIRECTORY: 'nx',
  NUGET_PACKAGES: 'nuget',
  CCACHE_DIR: 'ccache',
  CP_HOME_DIR: 'cocoapods',
};

let ownStore: string | undefined;

/**
 * Holds the temporary files and caches of all confined commands. Each sees only its own. The system's temporary folder
 * is everybody's, and another user may have taken the usual name.
 */
export function sandboxStore(): string {
  const usual = join(tmpdir(), `mivren-sandbox-${process.getuid?.() ?? 'user'}`);
  for (const folder of [usual, ownStore])
    if (folder && attemptSync(() => makePrivateFolder(folder)).ok) return folder;
  return (ownStore = mkdtempSync(`${usual}-`));
}

/** The tools' usual caches lie in the home folder, which a confined build can't write. */
const buildCacheEnvironment = (base: string): Record<string, string> =>
  Object.fromEntries(Object.entries(CACHE_FOLDERS).map(([name, folder]) => [name, join(base, folder)]));

/** Makes the workspace's private folder, which lasts from one command to the next. */
export function prepareTemporaryFolders(
  workspace: string,
  isCacheShared: boolean,
): { folders: string[]; env: Record<string, string> } {
  const store = sandboxStore();
  const own = join(store, createHash('sha256').update(workspace).digest('hex').slice(0, 16));
  const shared = join(store, 'shared');
  const folders = isCacheShared ? [own, shared] : [own];
  for (const folder of folders) makePrivateFolder(folder);
  const caches = buildCacheEnvironment(isCacheShared ? shared : join(own, 'caches'));
  return { folders, env: { TMPDIR: own, TMP: own, TEMP: own, ...caches } };
}

/** Anybody may write the system's temporary folder, and could have left a link under this name. */
function makePrivateFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const found = lstatSync(folder);
  if (!found.isDirectory() || found.uid !== (process.getuid?.() ?? found.uid))
    throw new Error(`${folder} is not a folder of this user`);
}
