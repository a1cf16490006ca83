import { spawnSync } from 'node:child_process';
import { buildApp } from './build/buildApp.ts';
import { root } from './build/root.ts';
import { enterTestSession } from './system/desktopSession.ts';
import { runScript } from './system/problem.ts';
import { browser, ensureSystemPrograms } from './system/systemPackages.ts';

/** Runs the journeys through the real app: all, or those whose file name holds the given text. */
await runScript(async () => {
  ensureSystemPrograms(browser);
  const outerCode = await enterTestSession();
  if (outerCode !== null) return outerCode;
  await buildApp();
  const args = ['run', '--project', 'journeys', ...process.argv.slice(2)];
  return spawnSync('vitest', args, { cwd: root, stdio: 'inherit' }).status ?? 1;
});
