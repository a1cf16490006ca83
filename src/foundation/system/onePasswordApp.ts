import { access } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import process from 'node:process';

const places: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  linux: [
    '/opt/1Password/1password',
    '/usr/bin/1password',
    '/snap/bin/1password',
    '/var/lib/flatpak/app/com.onepassword.OnePassword',
  ],
  darwin: ['/Applications/1Password.app', join(homedir(), 'Applications/1Password.app')],
  win32: [join(process.env.LOCALAPPDATA ?? '', '1Password/app/8/1Password.exe')],
};

/** Looked up for each prompt: people install it while the app runs, often because a Bot asks for it. */
export async function isOnePasswordInstalled(): Promise<boolean> {
  const looks = await Promise.allSettled((places[process.platform] ?? []).map((path) => access(path)));
  return looks.some((look) => look.status === 'fulfilled');
}
