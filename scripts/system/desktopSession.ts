import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureSystemPrograms, keyring, sessionBus, virtualDisplay } from './systemPackages.ts';

/** Names the session's private folder; set only inside it. */
const folderSetting = 'TAMB_TEST_SESSION_FOLDER';

/**
 * Gives the tests a display and a secret service of their own. The bus lives as long as the command that it
 * starts, so the calling script runs again inside it; the outer run gets the exit code, the inner one null.
 */
export async function enterTestSession(): Promise<number | null> {
  const folder = process.env[folderSetting];
  if (folder) {
    unlockKeyring(folder);
    return null;
  }
  ensureSystemPrograms(virtualDisplay, sessionBus, keyring);
  const display = await startVirtualDisplay();
  const sessionFolder = mkdtempSync(join(tmpdir(), 'tamb-session-'));
  try {
    const env = { ...process.env, DISPLAY: display.name, [folderSetting]: sessionFolder };
    const inner = spawn(
      'dbus-run-session',
      ['--', process.execPath, ...process.execArgv, ...process.argv.slice(1)],
      {
        env,
        stdio: 'inherit',
      },
    );
    const [code] = (await once(inner, 'exit')) as [number | null];
    return code ?? 1;
  } finally {
    display.process.kill();
    rmSync(sessionFolder, { recursive: true, force: true });
  }
}

async function startVirtualDisplay(): Promise<{ name: string; process: ChildProcess }> {
  // The server picks a free number and writes it to the descriptor once it takes connections.
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = (await once(server.stdio[3]!, 'data')) as [Buffer];
  return { name: `:${number.toString().trim()}`, process: server };
}

function unlockKeyring(folder: string): void {
  // Any password opens a keyring that begins empty and ends with the tests.
  spawnSync('gnome-keyring-daemon', ['--unlock', '--components=secrets'], {
    env: { ...process.env, XDG_DATA_HOME: folder },
    input: 'test',
  });
}
