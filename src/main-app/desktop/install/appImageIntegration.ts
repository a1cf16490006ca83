import {
  lstat,
  mkdir,
  mkdtemp,
  readFile,
  readlink,
  rename,
  rm,
  stat,
  symlink,
  unlink,
} from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { isUsablePath, userFolder } from './userFolders.ts';
import { quoteExecArgument } from '../../../foundation/system/quoteExecArgument.ts';

export interface AppImageIntegrationOptions {
  platform: Facts['platform'];
  isPackaged: boolean;
  isPrimaryInstance: boolean;
  /** False when the app was started under an entry of another name. */
  ownsDesktopEntry: boolean;
  /** Null when the app runs from a package or an unpacked folder. */
  appImagePath: string | null;
  schemes: readonly string[];
  env: NodeJS.ProcessEnv;
  home: string;
  resourcesFolder: string;
  run(program: string, args: readonly string[]): Promise<unknown>;
}

const ENTRY = 'orvo-bot.desktop';
const OWNERSHIP_KEY = 'X-Orvo-Bot-Install';
/** After "--", no link can pass for a switch. */
const LAUNCH_ARGS = '-- %u';
const LAUNCH_ARG_FORMS = [LAUNCH_ARGS, '%u'];

/**
 * In every menu, this entry hides that of a package, even after the AppImage has been deleted. It then starts the
 * package's app, which removes the entry.
 */
const STARTER = `#!/bin/sh
for program in "$(dirname "$0")/launcher" "$(command -v orvo-bot)"; do
  [ -x "$program" ] && exec "$program" "$@"
done
notify-send -- "Orvo Bot" "The app’s file isn’t where it was. Start it once from its new place."
exit 1
`;

const report = (leg: string, error: unknown) => reportDesktopEdgeFailure('appimage-integration', leg, error);

interface Places {
  applications: string;
  entry: string;
  icon: string;
  launcher: string;
  starter: string;
  defaults: string;
  systemFolders: string[];
}

function placesOf({ env, home }: AppImageIntegrationOptions): Places {
  const data = userFolder(env.XDG_DATA_HOME, home, '.local/share');
  const applications = join(data, 'applications');
  return {
    applications,
    entry: join(applications, ENTRY),
    icon: join(data, 'icons/hicolor/512x512/apps/orvo-bot.png'),
    launcher: join(data, 'orvo-bot/launcher'),
    starter: join(data, 'orvo-bot/start'),
    defaults: join(userFolder(env.XDG_CONFIG_HOME, home, '.config'), 'mimeapps.list'),
    systemFolders: (env.XDG_DATA_DIRS || '/usr/local/share:/usr/share').split(':').filter(isUsablePath),
  };
}

/**
 * A package brings its own desktop entry. An AppImage is a bare file, so the app itself puts an entry into the user's
 * menus, through which links reach it too. Never fails: the app works without.
 */
export async function installAppImageIntegration(options: AppImageIntegrationOptions): Promise<void> {
  const { platform, isPackaged, isPrimaryInstance, ownsDesktopEntry, appImagePath, schemes, run } = options;
  if (platform !== 'linux' || !isPackaged || !isPrimaryInstance || !ownsDesktopEntry) return;
  if (appImagePath?.trim() === '') return;
  const places = placesOf(options);
  const refresh = () => run('update-desktop-database', [places.applications]).catch(() => {});
  if (appImagePath === null) return removeEarlierAppImage(places, refresh);

  if (!isUsablePath(appImagePath) || /[\r\n]/.test(appImagePath) || !isUsablePath(options.home))
    return report('parse', new Error('Invalid AppImage integration path'));
  if (!(await attempt('write', () => pointLauncherAt(places.launcher, appImagePath)))) return;

  let hasNewIcon = false;
  await attempt('import', async () => {
    hasNewIcon = await writeIfChanged(places.icon, await readFile(join(options.resourcesFolder, 'icon.png')));
  });
  let hasNewEntry = false;
  const entry = Buffer.from(entryOf(places.starter, schemes));
  const isWritten = await attempt('write', async () => {
    await writeIfChanged(places.starter, Buffer.from(STARTER), 0o755);
    hasNewEntry = await writeIfChanged(places.entry, entry);
  });
  if (!isWritten) return;

  const needsSchemes = hasNewEntry || !(await areOurLinks(places.defaults, schemes));
  // Without these tools, menus only take longer to notice.
  if (hasNewIcon)
    await run('gtk-update-icon-cache', ['-q', '-t', '-f', dirname(dirname(dirname(places.icon)))]).catch(
      () => {},
    );
  if (hasNewEntry || hasNewIcon) await refresh();
  if (!needsSchemes) return;
  for (const scheme of schemes)
    await attempt('install-backfill', () =>
      run('xdg-mime', ['default', ENTRY, `x-scheme-handler/${scheme}`]),
    );
}

async function attempt(leg: string, task: () => Promise<unknown>): Promise<boolean> {
  try {
    await task();
    return true;
  } catch (error) {
    report(leg, error);
    return false;
  }
}

/**
 * The AppImage may lie anywhere and be moved, so the entry leads to a link. The link is replaced in one step, so a
 * start meanwhile never misses it.
 */
async function pointLauncherAt(launcher: string, appImagePath: string): Promise<void> {
  if ((await readlink(launcher).catch(() => null)) === appImagePath) return;
  await mkdir(dirname(launcher), { recursive: true });
  const temporary = await mkdtemp(join(dirname(launcher), '.appimage-link-'));
  try {
    await symlink(appImagePath, join(temporary, 'appimage'));
    await rename(join(temporary, 'appimage'), launcher);
  } finally {
    await rm(temporary, { recursive: true, force: true });
  }
}

async function writeIfChanged(path: string, bytes: Buffer, mode = 0o644): Promise<boolean> {
  const before = await readFile(path).catch(() => null);
  if (before?.equals(bytes)) return false;
  await mkdir(dirname(path), { recursive: true });
  await writeFileAtomic(path, bytes, { mode });
  return true;
}

const entryOf = (starter: string, schemes: readonly string[]): string =>
  [
    '[Desktop Entry]',
    'Type=Application',
    `${OWNERSHIP_KEY}=appimage`,
    'Name=Orvo Bot',
    `Exec=${quoteExecArgument(starter)} ${LAUNCH_ARGS}`,
    'Icon=orvo-bot',
    'Terminal=false',
    'StartupWMClass=orvo-bot',
    `MimeType=${schemes.map((scheme) => `x-scheme-handler/${scheme};`).join('')}`,
    '',
  ].join('\n');

/** Whether the user's desktop gives us the links of every scheme. */
async function areOurLinks(defaultsPath: string, schemes: readonly string[]): Promise<boolean> {
  try {
    const chosen = valuesOf(await readFile(defaultsPath, 'utf8'), 'Default Applications');
    return schemes.every(
      (scheme) => chosen.get(`x-scheme-handler/${scheme}`)?.split(';')[0]?.trim() === ENTRY,
    );
  } catch (error) {
    if (!isMissingPathError(error)) report('read', error);
    return false;
  }
}

/** The keys of one section. */
function valuesOf(text: string, wantedSection: string): Map<string, string> {
  const values = new Map<string, string>();
  let section = '';
  for (const line of text.split('\n')) {
    const [, title] = /^\s*\[(.*)\]\s*$/.exec(line) ?? [];
    const at = line.indexOf('=');
    if (title !== undefined) section = title;
    else if (section === wantedSection && at > 0)
      values.set(line.slice(0, at).trim(), line.slice(at + 1).trim());
  }
  return values;
}

/** The user's entry would go before that of the package, and still start the old AppImage. */
async function removeEarlierAppImage(places: Places, refresh: () => Promise<unknown>): Promise<void> {
  const isOther = async (folder: string) => {
    const path = join(folder, 'applications', ENTRY);
    return path !== places.entry && (await stat(path).catch(() => null))?.isFile() === true;
  };
  if (!(await Promise.all(places.systemFolders.map(isOther))).includes(true)) return;
  try {
    const entry = valuesOf(await readFile(places.entry, 'utf8'), 'Desktop Entry');
    if (entry.get(OWNERSHIP_KEY) !== 'appimage') return;
    const isOurLauncher = [places.starter, places.launcher].some((path) =>
      LAUNCH_ARG_FORMS.some((args) => entry.get('Exec') === `${quoteExecArgument(path)} ${args}`),
    );
    await unlink(places.entry);
    if (isOurLauncher) {
      const launcher = await lstat(places.launcher).catch(() => null);
      if (launcher?.isSymbolicLink()) await unlink(places.launcher);
      await rm(places.starter, { force: true });
    }
  } catch (error) {
    if (isMissingPathError(error)) return;
    return report('installer-cleanup', error);
  }
  await refresh();
}
