import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, globSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { packageScripts } from './packageScripts.ts';

test('an update keeps the last build’s files, and older ones only while the app still runs from before it', async () => {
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
  const node = join(folder, 'node');
  const putNode = () => {
    rmSync(node, { force: true });
    copyFileSync('/bin/sleep', node);
  };
  /** In the package manager's order. */
  const update = (before: string[], after: string[]) => {
    run('prerm', 'upgrade');
    run('preinst', 'upgrade');
    putNode();
    unpack(after);
    for (const name of before) if (!after.includes(name)) rmSync(join(folder, name));
    run('postinst', 'configure');
  };
  const build = (part: string) => ['app/main.js', `app/${part}/view.js`];
  const [first, second, third, fourth] = [build('a 1'), build('b 2'), build('c 3'), build('d 4')] as const;

  putNode();
  unpack(first);
  run('postinst', 'configure');
  const app = spawn(node, ['60']);
  onTestFinished(() => void app.kill());
  await once(app, 'spawn');
  update(first, second);
  expect(files()).toEqual(['app/a 1/view.js', 'app/b 2/view.js', 'app/main.js']);
  update(second, third);
  expect(files()).toEqual(['app/a 1/view.js', 'app/b 2/view.js', 'app/c 3/view.js', 'app/main.js']);
  app.kill();
  await once(app, 'exit');
  update(third, fourth);
  expect(files()).toEqual(['app/c 3/view.js', 'app/d 4/view.js', 'app/main.js']);
  run('prerm', 'remove');
  expect(files()).toEqual(fourth.toSorted());
});
