import { globSync } from 'node:fs';
import { buildApp } from './build/buildApp.ts';
import { root } from './build/root.ts';
import { check } from './check.ts';
import { allowedCores } from './system/allowedCores.ts';
import { runScript } from './system/problem.ts';
import { runTests } from './system/runTests.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

const UNIT_TESTS = ['--project', 'node', '--project', 'dom'];
const JOURNEYS = ['--project', 'journeys'];

/** One in so many journeys runs once the unit tests have left their cores. */
const LATE_SHARE = 9;
const journeys = globSync('e2e/*.test.ts', { cwd: root }).sort();
const lateJourneys = journeys.filter((_, index) => index % LATE_SHARE === LATE_SHARE - 1);

/**
 * Everything that CI runs. Journeys need the build and take longest, so the unit tests run beside it and them, on
 * cores of their own: with a journey on each core, all of them get slower by as much as there are more. Unit tests
 * wait for sockets and processes a third of their time, so two of them share a core.
 */
await runScript(async () => {
  ensureSystemPrograms(...testPrograms);
  const began = performance.now();
  const cores = allowedCores();
  const forUnitTests = cores.slice(0, Math.ceil(cores.length / 4));
  const forJourneys = cores.length > 1 ? cores.slice(forUnitTests.length) : cores;
  const run = (args: string[], onCores: number[], build?: string) =>
    runTests({ args: [...args, '--reporter=minimal'], cores: onCores, build });

  const built = buildApp();
  const checked = check();
  const unitTested = Promise.all([built, checked]).then(([build]) =>
    run(UNIT_TESTS, [...forUnitTests, ...forUnitTests], build),
  );
  const results = await Promise.all([
    checked,
    unitTested,
    built.then((build) =>
      run([...JOURNEYS, ...journeys.filter((one) => !lateJourneys.includes(one))], forJourneys, build),
    ),
    unitTested.then(async () => run([...JOURNEYS, ...lateJourneys], forUnitTests, await built)),
  ]);
  const isFine = results.every(Boolean);
  console.log(
    `${isFine ? 'All is fine' : 'Failed'} after ${((performance.now() - began) / 1000).toFixed(1)} s.`,
  );
  return isFine ? 0 : 1;
});
