import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { installAppImageIntegration } from './appImageIntegration.ts';
import { runningInstallKind } from '../../../main-core/environment/installKind.ts';
import { removeSchemeEntries } from './schemeEntries.ts';
import { userFolder } from './userFolders.ts';
import { showRosettaWarning } from './rosettaWarning.ts';

const execute = promisify(execFile);
const TOOL_LIMIT_MS = 10_000;
const MAC_BUILD = `${outsideAddresses.downloads}darwin-arm64/orvo-bot.dmg`;

/** Once a start, in the background: makes the desktop know an installed app, and warns of the wrong build. */
export async function settleInstall(core: HostCore): Promise<void> {
  const { runtime, environment, mainWindows, openOutside, texts } = core;
  const { facts, life, system } = runtime;
  await showRosettaWarning({
    facts,
    nativeBuildUrl: MAC_BUILD,
    window: mainWindows.current(),
    ask: system.ask,
    openOutside,
    texts,
  });
  const install = runningInstallKind(facts);
  if (!facts.isPackaged || environment.labBuild || !install) return;
  const run = (program: string, args: readonly string[]) =>
    execute(program, args, { timeout: TOOL_LIMIT_MS, killSignal: 'SIGKILL' });
  const { schemes } = appLinks;
  if (install.kind !== 'unmanaged') {
    const data = userFolder(process.env.XDG_DATA_HOME, life.folder('home'), '.local/share');
    await removeSchemeEntries(join(data, 'applications'), schemes, run);
  }
  await installAppImageIntegration({
    platform: facts.platform,
    isPackaged: facts.isPackaged,
    isPrimaryInstance: true,
    ownsDesktopEntry: (environment.desktopEntry ?? 'orvo-bot') === 'orvo-bot',
    appImagePath: install.kind === 'appimage' ? install.appImagePath : null,
    schemes,
    env: process.env,
    home: life.folder('home'),
    resourcesFolder: facts.resourcesFolder,
    run,
  });
}
