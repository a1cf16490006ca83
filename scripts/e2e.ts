import { buildApp } from './build/buildApp.ts';
import { runScript } from './system/problem.ts';
import { runTests } from './system/runTests.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

/** Runs the journeys through the real app: all, or those whose file name holds the given text. */
await runScript(async () => {
  ensureSystemPrograms(...testPrograms);
  const isFine = await runTests({
    build: await buildApp(),
    args: ['--project', 'journeys', ...process.argv.slice(2)],
  });
  return isFine ? 0 : 1;
});
