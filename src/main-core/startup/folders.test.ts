import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createWorld } from '../../desktop-runtime/double/world.ts';
import { runDataRootSettlement, settleDataRoot } from './dataRoot.ts';
import { runUserDataSettlement, settleWindowsUserData } from './userDataFolder.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'folders-'));
});
afterEach(() => rmSync(home, { recursive: true }));

/** Folders end with a slash, links name their target. */
function lay(files: Record<string, string>) {
  for (const [name, content] of Object.entries(files)) {
    const path = join(home, name);
    mkdirSync(dirname(path), { recursive: true });
    if (name.endsWith('/')) mkdirSync(path, { recursive: true });
    else if (content.startsWith('-> ')) symlinkSync(join(home, content.slice(3)), path);
    else writeFileSync(path, content);
  }
}

const LIVING = 7;
const dataRootOf = (more = {}) =>
  settleDataRoot({
    isPackaged: true,
    isLabBuild: false,
    hasDataRootOverride: false,
    hasIsolatedUserData: false,
    homeDir: home,
    isProcessAlive: (pid) => pid === LIVING,
    isTambHostProcess: () => true,
    ...more,
  });
const daemon = (record: object) => ({
  '.tamb/local-exec-daemon.json': JSON.stringify({ startedAt: 0, ...record }),
});

test.each([
  ['a first start', {}, 'canonical', 'canonical-fresh'],
  ['a folder of somebody else’s', { '.orvo-bot/diary.txt': '' }, 'legacy', 'canonical-conflict'],
  ['an unmarked own folder', { '.orvo-bot/local-exec-daemon.json': '' }, 'canonical', 'canonical-existing'],
  ['an earlier version that runs', { '.tamb/host.pid': '7\n' }, 'legacy', 'live-legacy-host'],
  ['a process id that makes no sense', { '.tamb/host.pid': 'x' }, 'legacy', 'unknown-legacy-writer'],
  ['an earlier version’s idle daemon', daemon({ pid: 7 }), 'legacy', 'idle-legacy-writer'],
  ['an earlier version’s busy daemon', daemon({ pid: 7, inflightCount: 2 }), 'legacy', 'busy-legacy-writer'],
  ['half a record of a daemon', { '.tamb/local-exec-daemon.json': '{' }, 'legacy', 'unknown-legacy-writer'],
  ['a link to another disk', { 'disk/': '', '.tamb': '-> disk' }, 'legacy', 'legacy-unsafe'],
  ['both places in use', { '.tamb/a': '', '.orvo-bot/b': '' }, 'legacy', 'canonical-conflict'],
  [
    'a new place already adopted',
    { '.tamb/a': '', '.orvo-bot/.orvo-bot-root': '' },
    'canonical',
    'canonical-marked',
  ],
])('with %s, the data folder is the $2 one', (_, files, route, reason) => {
  lay(files);
  const before = readdirSync(home);
  expect(dataRootOf()).toMatchObject({ route, reason });
  if (route === 'legacy') expect(readdirSync(home)).toEqual(before);
});

test('the old folder moves as a whole once its writers are gone', () => {
  lay({ '.tamb/host.pid': '8', '.tamb/kept/file': '', '.orvo-bot/': '', ...daemon({ pid: 9 }) });
  expect(dataRootOf()).toEqual({ route: 'canonical', reason: 'migrated', root: join(home, '.orvo-bot') });
  expect(existsSync(join(home, '.orvo-bot/kept/file'))).toBe(true);
  expect(dataRootOf()).toMatchObject({ route: 'canonical', reason: 'canonical-existing' });
});

test.each([
  ['a move that fails', () => {}, 'legacy', 'migration-failed'],
  ['a move that another start did first', renameSync, 'canonical', 'migrated-by-peer'],
])('%s loses nothing', (_, first, route, reason) => {
  lay({ '.tamb/file': '' });
  const rename = (from: string, to: string) => {
    first(from, to);
    throw new Error('EBUSY');
  };
  const settled = dataRootOf({ rename });
  expect(settled).toMatchObject({ route, reason });
  expect(existsSync(join(settled.root!, 'file'))).toBe(true);
});

const userDataOf = (more = {}) =>
  settleWindowsUserData({
    platform: 'win32',
    isPackaged: true,
    isLabBuild: false,
    hasIsolatedUserData: false,
    appDataDir: home,
    canonicalUserDataDir: join(home, 'Orvo Bot'),
    isUpdatedLaunch: false,
    ...more,
  });
const updated = { isUpdatedLaunch: true };

test.each([
  ['a first start', {}, {}, 'canonical-fresh'],
  ['another system', { platform: 'linux' }, {}, 'nonwindows'],
  ['a folder chosen by the user', { canonicalUserDataDir: '/elsewhere' }, {}, 'nondefault-user-data'],
  ['an ordinary start', {}, { 'Tamb/a': '', 'Orvo Bot/': '' }, 'awaiting-update'],
  ['the first start after an update', updated, { 'Tamb/a': '', 'Orvo Bot/': '' }, 'migrated'],
  ['both places in use', updated, { 'Tamb/a': '', 'Orvo Bot/b': '' }, 'conflict-preserved'],
  [
    'a folder that stays',
    {
      ...updated,
      removeEmpty: () => {
        throw new Error('EBUSY');
      },
    },
    { 'Tamb/a': '', 'Orvo Bot/': '' },
    'canonical-unsafe',
  ],
])('the data folder on Windows: %s', (_, facts, files, reason) => {
  lay(files);
  expect(userDataOf(facts)).toMatchObject({ reason });
  const place = reason === 'migrated' ? 'Orvo Bot' : 'Tamb';
  if ('Tamb/a' in files) expect(existsSync(join(home, place, 'a'))).toBe(true);
});

test('the runtime keeps its data where the settlement says', () => {
  lay({ 'Tamb/update-apply.json': '{"targetVersion":"0.9.0"}' });
  const folders = { ...createWorld().folders, home, appData: home, userData: join(home, 'Orvo Bot') };
  const { runtime } = createRuntimeDouble({ facts: { platform: 'win32' }, world: { folders } });
  const environment = { labBuild: false, childProcessEnvironment: {} };
  const { hasIsolatedUserData } = runUserDataSettlement({ runtime, environment });
  expect(runtime.life.folder('userData')).toBe(join(home, 'Tamb'));
  const { folder } = runDataRootSettlement({ runtime, environment, hasIsolatedUserData });
  expect(folder).toBe(join(home, '.orvo-bot'));
});

test('a start with a folder of its own leaves the user’s alone', () => {
  lay({ '.tamb/file': '' });
  const folders = { ...createWorld().folders, home, userData: join(home, 'own') };
  const { runtime } = createRuntimeDouble({ world: { folders } });
  const environment = { labBuild: false, childProcessEnvironment: {} };
  const { hasIsolatedUserData } = runUserDataSettlement({ runtime, environment });
  const { folder } = runDataRootSettlement({ runtime, environment, hasIsolatedUserData });
  expect(folder).toBe(join(home, 'own/data-root'));
  expect(readdirSync(home).sort()).toEqual(['.tamb', 'own']);
});
