import { randomInt } from 'node:crypto';
import { faultRunApp, runFaults } from '../e2e/faults/faultRun.ts';
import { planSteps } from '../e2e/faults/steps.ts';
import { withApp } from '../e2e/harness/withApp.ts';
import { Problem, runScript } from './system/problem.ts';
import { ensureSystemPrograms, testPrograms } from './system/systemPackages.ts';

const USUAL_STEPS = 100;

/** The long run of random faults in the real app. The same seed gives the same steps. */
await runScript(async () => {
  const [seed = randomInt(1_000_000), count = USUAL_STEPS] = process.argv.slice(2).map(Number);
  if (!Number.isInteger(seed) || !Number.isInteger(count) || count < 1)
    throw new Problem('Usage: npm run faults [SEED] [STEPS], both whole numbers');

  ensureSystemPrograms(...testPrograms);
  console.log(`npm run faults ${seed} ${count}`);
  await withApp(faultRunApp, async (app) => {
    await runFaults(app, planSteps(seed, count), console.log);
    const findings = app.installation.seams.take();
    if (findings.length > 0) throw new Problem(findings.join('\n'));
  });
  console.log('Page and cloud agree on every conversation.');
});
