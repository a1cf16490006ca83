import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createDesktopNotificationFactory } from './notifySend.ts';

/** Notes its last three arguments; is clicked at once when its title says so, and waits otherwise. */
const TOOL = `#!/bin/sh
[ "$1" = --version ] && { echo notify-send 0.8.1; exit; }
shift $(($# - 3))
[ "$2" = wait ] && exec sleep 60
printf '%s\\n' "$@" > "$HOME/arguments"
echo default
`;

async function open() {
  const folder = mkdtempSync(join(tmpdir(), 'notify-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'notify-send'), TOOL, { mode: 0o700 });
  const { notice } = createRuntimeDouble().runtime.system;
  const fallback = { ...notice, make: vi.fn(notice.make) };
  const notices = createDesktopNotificationFactory({
    fallback,
    appName: 'Bots',
    desktopEntry: undefined,
    icon: 'bots',
    pid: 1,
    openLabel: () => 'Open',
    env: { PATH: `${folder}:${process.env.PATH}`, HOME: folder },
  });
  const make = (title: string, body = '') => notices.make({ title, body, silent: true, urgency: 'normal' });
  await vi.waitFor(() => {
    fallback.make.mockClear();
    make('');
    expect(fallback.make).not.toHaveBeenCalled();
  });
  return { make, argumentsGiven: () => readFileSync(join(folder, 'arguments'), 'utf8').trim().split('\n') };
}

test('a Bot’s words are neither options nor markup, and the click comes back', async () => {
  const { make, argumentsGiven } = await open();
  const toast = make('--help', String.raw`<b> & \074i>`);
  const heard: string[] = [];
  toast.on('click', () => heard.push('click'));
  await new Promise<void>((resolve) => {
    toast.on('close', resolve);
    toast.show();
  });
  expect(heard).toEqual(['click']);
  expect(argumentsGiven()).toEqual(['--', '--help', String.raw`&lt;b&gt; &amp; \\074i&gt;`]);
});

test('one toast too many closes the oldest', async () => {
  const { make } = await open();
  const toasts = Array.from({ length: 9 }, () => make('wait'));
  onTestFinished(() => toasts.forEach((toast) => toast.close()));
  const firstClosed = Promise.race(
    toasts.map((toast, index) => new Promise((resolve) => toast.on('close', () => resolve(index)))),
  );
  for (const toast of toasts) toast.show();
  expect(await firstClosed).toBe(0);
});
