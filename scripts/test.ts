import { buildApp } from './build/buildApp.ts';
import { check } from './check.ts';
import { allowedCores } from './system/allowedCores.ts';
import { runScript } from './system/problem.ts';
import { runTests } from './system/runTests.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

const UNIT_TESTS = ['--project', 'node', '--project', 'dom'];
const JOURNEYS = ['--project', 'journeys'];

/**
 * Everything that CI runs. Journeys need the build and take longest, so the unit tests run beside it and them, on
 * cores of their own: with a journey on each core, all of them get slower by as much as there are more.
 */
await runScript(async () => {
  ensureSystemPrograms(...testPrograms);
  const began = performance.now();
  const cores = allowedCores();
  const forUnitTests = cores.slice(0, Math.ceil(cores.length / 4));
  const forJourneys = cores.length > 1 ? cores.slice(forUnitTests.length) : cores;
  const run = (args: string[], onCores: number[], build?: string) =>
    runTests({ args: [...args, '--reporter=minimal'], cores: onCores, build });

  const results = await Promise.all([
    check().then(async (isFine) => (await run(UNIT_TESTS, forUnitTests)) && isFine),
    buildApp().then((build) => run(JOURNEYS, forJourneys, build)),
  ]);
  const isFine = results.every(Boolean);
  console.log(
    `${isFine ? 'All is fine' : 'Failed'} after ${((performance.now() - began) / 1000).toFixed(1)} s.`,
  );
  return isFine ? 0 : 1;
});
