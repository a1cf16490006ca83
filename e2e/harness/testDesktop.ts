import { type ChildProcess, execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { spawnAttached } from '../../scripts/system/spawnAttached.ts';

/** A display, a session bus and an empty secret service that nobody else uses. */
export interface TestDesktop {
  /** What a program's environment needs in order to run there. */
  settings: { DISPLAY: string; DBUS_SESSION_BUS_ADDRESS: string };
  close(): void;
}

export async function openTestDesktop({ hasWindowManager = false } = {}): Promise<TestDesktop> {
  const folder = mkdtempSync(join(tmpdir(), 'tamb-session-'));
  const servers: ChildProcess[] = [];
  let keyring: ChildProcess | undefined;
  const close = () => {
    // Given time to end, the keyring would write its files again after they have been removed.
    keyring?.kill('SIGKILL');
    for (const server of servers) server.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  };

  /** The server picks a free address, and writes it to descriptor 3 once it takes connections. */
  const startServer = async (program: string, ...args: string[]) => {
    const server = spawnAttached(program, args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
    servers.push(server);
    const [address] = await Promise.race([once(server.stdio[3]!, 'data'), once(server, 'exit')]);
    if (!Buffer.isBuffer(address)) throw new Error(`${program} ended before it was ready.`);
    return address.toString().trim();
  };
  const startBusWithSecrets = async () => {
    const config = `--config-file=${join(import.meta.dirname, 'sessionBus.conf')}`;
    const bus = await startServer('dbus-daemon', config, '--nofork', '--print-address=3');
    const env = {
      ...process.env,
      DBUS_SESSION_BUS_ADDRESS: bus,
      XDG_DATA_HOME: folder,
      XDG_RUNTIME_DIR: folder,
    };
    keyring = spawnAttached('gnome-keyring-daemon', ['--foreground', '--unlock', '--components=secrets'], {
      env,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    // Any password opens a keyring that begins empty.
    keyring.stdin!.end('test');
    while (!(await hasSecretService(env))) {
      if (keyring.exitCode !== null) throw new Error('The secret service ended before it was ready.');
      await sleep(10);
    }
    return bus;
  };
  const startWindowManager = async (DISPLAY: string) => {
    const env = { ...process.env, DISPLAY, XDG_CONFIG_HOME: folder, XDG_CACHE_HOME: folder };
    const manager = spawnAttached('openbox', ['--sm-disable', '--startup', 'echo ready'], {
      env,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    servers.push(manager);
    const [word] = await Promise.race([once(manager.stdout!, 'data'), once(manager, 'exit')]);
    if (!Buffer.isBuffer(word)) throw new Error('The window manager ended before it was ready.');
  };

  const screen = [
    ...['-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-noreset'],
    // Without OpenGL, whose libraries take half of the server's start, and which nothing here draws with.
    ...['-extension', 'GLX'],
    // Keys don't repeat: on a busy machine, they may be released late.
    '-r',
  ];

  try {
    const [display, bus] = await Promise.all([
      startServer('Xvfb', '-displayfd', '3', ...screen),
      startBusWithSecrets(),
    ]);
    if (hasWindowManager) await startWindowManager(`:${display}`);
    return { settings: { DISPLAY: `:${display}`, DBUS_SESSION_BUS_ADDRESS: bus }, close };
  } catch (error) {
    close();
    throw error;
  }
}

const PING = ['--dest=org.freedesktop.secrets', '/org/freedesktop/secrets', 'org.freedesktop.DBus.Peer.Ping'];

const hasSecretService = (env: NodeJS.ProcessEnv) =>
  promisify(execFile)('dbus-send', ['--session', '--print-reply', ...PING], { env }).then(
    () => true,
    () => false,
  );
