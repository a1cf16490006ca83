import { buildApp } from './build/buildApp.ts';
import { check } from './check.ts';
import { allowedCores } from './system/allowedCores.ts';
import { runScript } from './system/problem.ts';
import { runTests } from './system/runTests.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

/** Everything that CI runs. The checks run beside the build, and unit tests and journeys share the cores after it. */
await runScript(async () => {
  ensureSystemPrograms(...testPrograms);
  process.env.TAMB_TEST_CORES = allowedCores().join();
  const began = performance.now();
  const results = await Promise.all([
    check(),
    buildApp().then((build) => runTests(build, ['--reporter=minimal'])),
  ]);
  const isFine = results.every(Boolean);
  console.log(
    `${isFine ? 'All is fine' : 'Failed'} after ${((performance.now() - began) / 1000).toFixed(1)} s.`,
  );
  return isFine ? 0 : 1;
});
