import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Facts } from '../../contract/facts.ts';
import { openWithDesktop } from './openWithDesktop.ts';

let folder = '';
let started: string;
const { openFile, openUrl } = openWithDesktop({ isPackaged: true } as Facts, {
  launchToken: async () => 'token',
});

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'open-'));
  started = join(folder, 'started');
  writeFileSync(started, '');
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  vi.stubEnv('TAMB_CHROMIUM', '');
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const program = (name: string, code: number) =>
  writeFileSync(
    join(folder, name),
    `#!/bin/sh\necho ${name} "$@" $XDG_ACTIVATION_TOKEN >> ${started}\nexit ${code}\n`,
    {
      mode: 0o755,
    },
  );

test.each([
  ['the browser that the user chose', 0, 0, 'https://example.test/a', ['xdg-open']],
  ['the app’s own browser where the user’s fails', 4, 0, 'https://example.test/a', ['xdg-open', 'chromium']],
])('a page opens in %s', async (_, desktop, browser, url, programs) => {
  program('xdg-open', desktop);
  program('chromium', browser);
  await openUrl(url);
  expect(readFileSync(started, 'utf8')).toBe(programs.map((name) => `${name} ${url} token\n`).join(''));
});

test.each([
  ['a page that no browser opens', 'https://example.test/a'],
  ['a mail that no program takes', 'mailto:ada@example.test'],
])('opening %s fails with a message', async (_, url) => {
  program('xdg-open', 4);
  program('chromium', url.startsWith('https') ? 1 : 0);
  await expect(openUrl(url)).rejects.toThrow('The desktop could not open this.');
  expect(await openFile('notes.txt')).toBe('The desktop could not open this.');
});
