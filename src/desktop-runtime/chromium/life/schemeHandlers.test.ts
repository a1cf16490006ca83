import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createFacts } from '../../double/world.ts';
import { createSchemeHandlers } from './schemeHandlers.ts';

test('each link scheme is registered in turn, with its command escaped correctly', async () => {
  const home = mkdtempSync(join(tmpdir(), 'schemes-'));
  onTestFinished(() => rmSync(home, { recursive: true }));
  const calls = join(home, 'calls');
  writeFileSync(join(home, 'xdg-mime'), `#!/bin/sh\nsleep 0.1; echo "$@" >> ${calls}\n`, { mode: 0o755 });
  const handle = createSchemeHandlers(createFacts(), home, { PATH: home });

  expect(handle('tamb', '/opt/my app/run', ['50%', '$HOME', 'a\\b', '"'])).toBe(true);
  expect(handle('orvobot', '/opt/run', [])).toBe(true);
  await expect
    .poll(() => readFileSync(calls, { encoding: 'utf8', flag: 'a+' }))
    .toBe(
      'default orvo-bot-tamb.desktop x-scheme-handler/tamb\ndefault orvo-bot-orvobot.desktop x-scheme-handler/orvobot\n',
    );
  const entryOf = (scheme: string) =>
    readFileSync(join(home, `.local/share/applications/orvo-bot-${scheme}.desktop`), 'utf8');
  expect(entryOf('orvobot')).toContain('Exec=/opt/run %u');
  expect(entryOf('tamb')).toContain(String.raw`Exec="/opt/my app/run" "50%%" "\\$HOME" "a\\\\b" "\\"" %u`);
});
