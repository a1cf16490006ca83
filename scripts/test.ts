import { spawnSync } from 'node:child_process';
import { buildApp } from './build/buildApp.ts';
import { root } from './build/root.ts';
import { check } from './check.ts';
import { enterTestSession } from './system/desktopSession.ts';
import { runScript } from './system/problem.ts';
import { browser, ensureSystemPrograms } from './system/systemPackages.ts';

/** Everything that CI runs, in the same order. */
await runScript(async () => {
  ensureSystemPrograms(browser);
  const outerCode = await enterTestSession();
  if (outerCode !== null) return outerCode;

  await step('check', check);
  await step('build', async () => (await buildApp(), true));
  await step('tests', vitest('run', '--project', 'node', '--project', 'dom'));
  await step('journeys', vitest('run', '--project', 'journeys'));
});

async function step(name: string, run: () => Promise<boolean>): Promise<void> {
  const began = performance.now();
  const isFine = await run();
  console.log(`${name} took ${((performance.now() - began) / 1000).toFixed(1)} s\n`);
  if (!isFine) process.exit(1);
}

function vitest(...args: string[]): () => Promise<boolean> {
  return async () => spawnSync('vitest', args, { cwd: root, stdio: 'inherit' }).status === 0;
}
