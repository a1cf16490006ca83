import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildApp } from './build/buildApp.ts';
import { root } from './build/root.ts';
import { Problem, runScript } from './system/problem.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';
import { openTestDesktop } from '../e2e/harness/testDesktop.ts';

const folder = join(root, 'bench');
const LONGEST_RUN_MS = 10 * 60_000;

/** A benchmark is a file in `bench/` that prints its ratios when it is run. */
await runScript(async () => {
  const names = readdirSync(folder)
    .filter((file) => file.endsWith('.bench.ts'))
    .map((file) => file.replace('.bench.ts', ''));
  const [name] = process.argv.slice(2);
  if (!name || !names.includes(name))
    throw new Problem(`Usage: npm run bench NAME, where NAME is one of: ${names.join(', ')}`);

  ensureSystemPrograms(...testPrograms);
  // For the windows that the app is measured against.
  const desktop = await openTestDesktop();
  process.once('exit', desktop.close);
  Object.assign(process.env, desktop.settings, { TAMB_TEST_BUILD: await buildApp() });
  setTimeout(giveUp, LONGEST_RUN_MS).unref();
  await import(join(folder, `${name}.bench.ts`));
});
// A driver or a server may still be open, and nobody waits for it.
process.exit();

function giveUp() {
  console.error(`The benchmark didn’t finish within ${LONGEST_RUN_MS / 60_000} minutes.`);
  process.exit(1);
}
