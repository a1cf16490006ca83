import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hearEdgeFailures } from '../../../foundation/errors/testing/hearEdgeFailures.ts';
import { type AppImageIntegrationOptions, installAppImageIntegration } from './appImageIntegration.ts';
import { removeSchemeEntries } from './schemeEntries.ts';

function makeHome() {
  const home = mkdtempSync(join(tmpdir(), 'home-'));
  onTestFinished(() => rmSync(home, { recursive: true }));
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(home, path)), { recursive: true });
    writeFileSync(join(home, path), text);
  };
  return { home, write, read: (path: string) => readFileSync(join(home, path), 'utf8') };
}

function integration(changed: Partial<AppImageIntegrationOptions> = {}) {
  const files = makeHome();
  files.write('app/icon.png', 'icon');
  const calls: string[] = [];
  const options: AppImageIntegrationOptions = {
    platform: 'linux',
    isPackaged: true,
    isPrimaryInstance: true,
    ownsDesktopEntry: true,
    appImagePath: '/home/ada/My Apps/Orvo.AppImage',
    schemes: ['orvobot', 'tamb'],
    env: { XDG_DATA_DIRS: join(files.home, 'system') },
    home: files.home,
    resourcesFolder: join(files.home, 'app'),
    run: async (program, args) => void calls.push([program, ...args].join(' ')),
    ...changed,
  };
  return {
    ...files,
    options,
    install: () => installAppImageIntegration(options),
    calls: () => calls.splice(0),
  };
}

const entryPath = '.local/share/applications/orvo-bot.desktop';
const launcherPath = '.local/share/orvo-bot/launcher';
const starterPath = '.local/share/orvo-bot/start';

test('an AppImage gets a desktop entry that opens its links, and a second start changes nothing', async () => {
  const app = integration();
  await app.install();
  expect(readlinkSync(join(app.home, launcherPath))).toBe('/home/ada/My Apps/Orvo.AppImage');
  expect(app.read(entryPath).split('\n')).toEqual([
    '[Desktop Entry]',
    'Type=Application',
    'X-Orvo-Bot-Install=appimage',
    'Name=Orvo Bot',
    `Exec=${app.home}/${starterPath} -- %u`,
    'Icon=orvo-bot',
    'Terminal=false',
    'StartupWMClass=orvo-bot',
    'MimeType=x-scheme-handler/orvobot;x-scheme-handler/tamb;',
    '',
  ]);
  const asks = [
    'xdg-mime default orvo-bot.desktop x-scheme-handler/orvobot',
    'xdg-mime default orvo-bot.desktop x-scheme-handler/tamb',
  ];
  expect(app.calls().filter((call) => call.startsWith('xdg-mime'))).toEqual(asks);

  const defaults = (tamb: string) =>
    `[Added Associations]\nx-scheme-handler/tamb=other.desktop\n[Default Applications]\nx-scheme-handler/orvobot=orvo-bot.desktop;\nx-scheme-handler/tamb = ${tamb}\n`;
  app.write('.config/mimeapps.list', defaults('orvo-bot.desktop'));
  await app.install();
  expect(app.calls()).toEqual([]);
  app.write('.config/mimeapps.list', defaults('other.desktop;orvo-bot.desktop'));
  await app.install();
  expect(app.calls()).toEqual(asks);
});

test('the entry starts the AppImage, and once that is deleted, the app of a package', async () => {
  const app = integration();
  const programs = { 'My Apps/Orvo.AppImage': 'image', 'bin/orvo-bot': 'package' };
  for (const [path, name] of Object.entries(programs)) {
    app.write(path, `#!/bin/sh\necho ${name} "$@"\n`);
    chmodSync(join(app.home, path), 0o755);
  }
  app.options.appImagePath = join(app.home, 'My Apps/Orvo.AppImage');
  await app.install();
  const env = { ...process.env, PATH: `${app.home}/bin:${process.env.PATH}` };
  const start = () => execFileSync(join(app.home, starterPath), ['--', 'a link'], { env, encoding: 'utf8' });
  expect(start()).toBe('image -- a link\n');
  rmSync(app.options.appImagePath);
  expect(start()).toBe('package -- a link\n');
});

test('a package removes the entry of an earlier AppImage, and no other', async () => {
  const app = integration();
  await app.install();
  app.options.appImagePath = null;
  await app.install();
  expect(app.read(entryPath)).toContain('appimage');

  app.write('system/applications/orvo-bot.desktop', '');
  await app.install();
  expect(readdirSync(join(app.home, '.local/share/applications'))).toEqual([]);
  expect(readdirSync(join(app.home, '.local/share/orvo-bot'))).toEqual([]);

  app.write(entryPath, '[Desktop Entry]\nExec=mine\n');
  await app.install();
  expect(app.read(entryPath)).toContain('mine');
});

test('an AppImage path that would add lines to the desktop entry is refused', async () => {
  const failures = hearEdgeFailures('appimage-integration');
  const app = integration({ appImagePath: '/home/ada/x\nExec=evil' });
  await app.install();
  expect(failures).toEqual(['parse Error']);
  expect(readdirSync(app.home)).toEqual(['app']);
});

test('old entries for single URL schemes are replaced by the main entry', async () => {
  const { home, write } = makeHome();
  write('orvo-bot-tamb.desktop', '');
  write('orvo-bot.desktop', '');
  const run = vi.fn(async () => {});
  await removeSchemeEntries(home, ['orvobot', 'tamb'], run);
  expect(readdirSync(home)).toEqual(['orvo-bot.desktop']);
  expect(run.mock.calls).toEqual([['xdg-mime', ['default', 'orvo-bot.desktop', 'x-scheme-handler/tamb']]]);
});
