import { spawnSync } from 'node:child_process';
import { copyFileSync, cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BROWSER_NAMES } from '../../src/desktop-runtime/chromium/browserProgram.ts';
import { appLinks } from '../../src/foundation/deeplink/appLinks.ts';
import { Problem } from '../system/problem.ts';
import { packageScripts } from './packageScripts.ts';
import { runTool } from './runTool.ts';

const ARCHITECTURES: Partial<Record<string, string>> = { x64: 'amd64', arm64: 'arm64' };

/** Some desktops take the first word of this command for the program, so its path has no blank. */
const desktopEntry = () => `[Desktop Entry]
Type=Application
Name=Orvo Bot
Comment=Talk with your Bots
Exec=/usr/bin/orvo-bot -- %u
Icon=orvo-bot
Terminal=false
Categories=Network;
StartupWMClass=orvo-bot
MimeType=${appLinks.schemes.map((scheme) => `x-scheme-handler/${scheme};`).join('')}
`;

const control = (version: string, architecture: string, installedKb: number) => `Package: orvo-bot
Version: ${version.replace('-', '~')}
Architecture: ${architecture}
Maintainer: Mivren <support@mivren.example>
Installed-Size: ${installedKb}
Depends: ${BROWSER_NAMES.join(' | ')}, xdg-utils, libc6, libatomic1, libgcc-s1, libstdc++6
Recommends: gnome-keyring, desktop-file-utils, libnotify-bin, bubblewrap, xdg-desktop-portal-gtk | xdg-desktop-portal-backend, fonts-noto-color-emoji, fonts-noto-core, fonts-noto-cjk | fonts-droid-fallback
Section: net
Priority: optional
Homepage: https://www.mivren.example
Description: Talk with your Bots
 The desktop client for Bots that live in a cloud computer of their own.
`;

export async function makeDeb(appFolder: string, target: string, version: string): Promise<string> {
  const architecture = ARCHITECTURES[process.arch];
  if (!architecture)
    throw new Problem(
      `Debian packages can be made for ${Object.keys(ARCHITECTURES).join(' and ')} only, not for ${process.arch}.`,
    );
  if (spawnSync('dpkg-deb', ['--version']).error)
    throw new Problem(
      'The Debian package wasn’t made, because this system has no dpkg-deb. Install “dpkg” with your package manager, then try again.',
    );
  const file = join(target, `orvo-bot_${version}_${architecture}.deb`);
  const tree = mkdtempSync(join(tmpdir(), 'orvo-bot-deb-'));
  try {
    const folder = (path: string) => {
      mkdirSync(join(tree, path), { recursive: true });
      return join(tree, path);
    };
    cpSync(appFolder, join(folder('opt'), 'Orvo Bot'), { recursive: true });
    symlinkSync('/opt/Orvo Bot/orvo-bot', join(folder('usr/bin'), 'orvo-bot'));
    writeFileSync(join(folder('usr/share/applications'), 'orvo-bot.desktop'), desktopEntry());
    copyFileSync(
      join(appFolder, 'app/icon.png'),
      join(folder('usr/share/icons/hicolor/512x512/apps'), 'orvo-bot.png'),
    );
    const installedKb = Number.parseInt(runTool('du', '-sk', tree), 10);
    writeFileSync(join(folder('DEBIAN'), 'control'), control(version, architecture, installedKb));
    for (const [name, script] of Object.entries(packageScripts('/opt/Orvo Bot')))
      writeFileSync(join(folder('DEBIAN'), name), script, { mode: 0o755 });
    runTool('chmod', '-R', 'u+rwX,go+rX,go-w', tree);
    runTool('dpkg-deb', '--root-owner-group', '-Zzstd', '--build', tree, file);
    return file;
  } finally {
    rmSync(tree, { recursive: true, force: true });
  }
}
