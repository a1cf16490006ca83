import { existsSync, globSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildApp } from './build/buildApp.ts';
import { generateSchema } from './build/schema.ts';
import { generateThemeTokens } from './build/themeTokens.ts';
import { check } from './check.ts';
import { allowedCores } from './system/allowedCores.ts';
import { Problem, runScript } from './system/problem.ts';
import { type LentCores, runTests } from './system/runTests.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

const UNIT_TESTS = ['--project', 'node', '--project', 'dom'];
const JOURNEYS = ['--project', 'journeys'];

/** The test runner knows files alone, and calls it a success when it finds none. */
const filesIn = (path: string): string[] => {
  if (!existsSync(path)) throw new Problem(`There is no ${path}.`);
  return statSync(path).isDirectory() ? globSync(join(path, '**/*.{ts,tsx}')) : [path];
};

/**
 * Everything that CI runs. With the names of files or folders, only the unit tests that these concern.
 *
 * Journeys need the build and take longest, so the unit tests run beside it and them, on cores of their own: with a
 * journey on each core, all of them get slower by as much as there are more. Unit tests wait for sockets and processes
 * a third of their time, so two of them share a core. Once they have ended, the journeys that are left take their
 * cores, too.
 */
await runScript(async () => {
  ensureSystemPrograms(...testPrograms);
  const relatedTo = process.argv.slice(2).flatMap(filesIn);
  if (relatedTo.length > 0) {
    generateSchema();
    generateThemeTokens();
    return (await runTests({ relatedTo, args: UNIT_TESTS })) ? 0 : 1;
  }

  const began = performance.now();
  const cores = allowedCores();
  const forUnitTests = cores.slice(0, Math.ceil(cores.length / 4));
  const forJourneys = cores.slice(forUnitTests.length);
  const unitTestsRun = mkdtempSync(join(tmpdir(), 'tamb-unit-tests-'));
  const run = (args: string[], onCores: number[], build: string, lent?: LentCores) =>
    runTests({ args: [...args, '--reporter=minimal'], cores: onCores, build, lent });

  const built = buildApp();
  const checked = check();
  const unitTested = Promise.all([built, checked])
    .then(([build]) => run(UNIT_TESTS, [...forUnitTests, ...forUnitTests], build))
    .finally(() => rmSync(unitTestsRun, { recursive: true }));
  // On a single core, both run at once.
  const lent = forJourneys.length > 0 ? { cores: forUnitTests, while: unitTestsRun } : undefined;
  const results = await Promise.all([
    checked,
    unitTested,
    built.then((build) => run(JOURNEYS, [...forJourneys, ...forUnitTests], build, lent)),
  ]);
  const isFine = results.every(Boolean);
  console.log(
    `${isFine ? 'All is fine' : 'Failed'} after ${((performance.now() - began) / 1000).toFixed(1)} s.`,
  );
  return isFine ? 0 : 1;
});
