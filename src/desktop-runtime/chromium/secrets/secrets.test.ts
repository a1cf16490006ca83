import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import { SECRETS_LOCKED_ERROR } from '../../contract/secrets.ts';
import { createSealing } from './sealing.ts';

const run = promisify(execFile);
const script = `"${process.execPath}" "${import.meta.dirname}/testing/sealOnce.ts"`;
const hasOwner = 'org.freedesktop.DBus.NameHasOwner string:org.freedesktop.secrets';
// If secrets were asked for before the keyring has its name, the bus would start a second keyring, which is locked.
const unlock = `printf test | gnome-keyring-daemon --foreground --unlock --components=secrets >/dev/null &
until dbus-send --print-reply --dest=org.freedesktop.DBus / ${hasOwner} | grep -q true; do
  kill -0 $! || exit 1; sleep 0.05
done`;
const start = 'gnome-keyring-daemon --start --components=secrets >/dev/null';
/** Answers the password dialog, on a display of its own. */
const choosePassword = `openbox --sm-disable >/dev/null 2>&1 &
( xdotool search --sync --onlyvisible --class prompter windowactivate --sync
  xdotool key --delay 30 s Tab s Return ) >/dev/null &`;

/** A desktop session that ends with the command. Without a display, nobody can be asked for a password. */
async function inSession(folder: string, ...commands: string[]): Promise<Record<string, unknown>> {
  const env = {
    ...process.env,
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    XDG_DATA_HOME: folder,
    XDG_RUNTIME_DIR: folder,
  };
  const session = ['dbus-run-session', '--', 'sh', '-c', commands.join('\n')];
  const display = commands.includes(choosePassword) ? ['xvfb-run', '-a'] : [];
  const [program, ...args] = [...display, ...session];
  const { stdout } = await run(program!, args, { env });
  return JSON.parse(stdout.trim().split('\n').at(-1)!);
}

test('the next session can open what the last one sealed, unless the keyring stays locked', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'keyring-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const { isAvailable, sealed } = await inSession(folder, unlock, script);
  expect(isAvailable).toBe(true);
  const open = `${script} ${String(sealed)}`;
  expect(await inSession(folder, unlock, open)).toEqual({ isAvailable: true, text: 'naïve 🔑' });
  expect(await inSession(folder, start, open)).toEqual({ isAvailable: false, error: SECRETS_LOCKED_ERROR });
  const nowhere = 'DBUS_SESSION_BUS_ADDRESS=unix:path=/nowhere';
  expect(await inSession(folder, `${nowhere} ${open}`)).toEqual({ isAvailable: false, error: 'Error' });
});

// About once in a hundred runs, the keyring can't read the password from its own dialog, and takes that for a refusal.
test('if the desktop has no keyring yet, the user is asked for a password to create one', {
  retry: 1,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'keyring-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  expect(await inSession(folder, start, choosePassword, script)).toMatchObject({ isAvailable: true });
});

test('a sealed text that was changed, cut or sealed under another key doesn’t open', () => {
  const sealing = createSealing(randomBytes(32));
  const sealed = sealing.seal('');
  expect(sealing.open(sealed)).toBe('');
  const changed = sealed.with(-1, sealed.at(-1)! ^ 1);
  for (const bytes of [changed, sealed.subarray(0, 20), createSealing(randomBytes(32)).seal('')])
    expect(() => sealing.open(bytes)).toThrow();
});
