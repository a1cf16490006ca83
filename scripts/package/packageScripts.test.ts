import { execFileSync } from 'node:child_process';
import { globSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { packageScripts } from './packageScripts.ts';

test('an update leaves the files of the build before to open windows, and the next one removes them', () => {
  const folder = mkdtempSync(join(tmpdir(), 'Orvo Bot '));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const scripts = packageScripts(folder);
  const run = (name: keyof typeof scripts, action: string) =>
    execFileSync('sh', ['-c', scripts[name], name, action]);
  const files = () => globSync('**/*.js', { cwd: folder }).sort();
  const unpack = (names: string[]) => {
    for (const name of names) {
      mkdirSync(dirname(join(folder, name)), { recursive: true });
      writeFileSync(join(folder, name), '');
    }
  };
  /** In the package manager's order. */
  const update = (before: string[], after: string[]) => {
    run('prerm', 'upgrade');
    run('preinst', 'upgrade');
    unpack(after);
    for (const name of before) if (!after.includes(name)) rmSync(join(folder, name));
    run('postinst', 'configure');
  };
  const [first, second, third] = ['a 1', 'b 2', 'c 3'].map((part) => ['app/main.js', `app/${part}/view.js`]);

  unpack(first!);
  run('postinst', 'configure');
  update(first!, second!);
  expect(files()).toEqual(['app/a 1/view.js', 'app/b 2/view.js', 'app/main.js']);
  update(second!, third!);
  expect(files()).toEqual(['app/b 2/view.js', 'app/c 3/view.js', 'app/main.js']);
  run('prerm', 'remove');
  expect(files()).toEqual(third!.toSorted());
});
