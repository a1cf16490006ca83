import { basename } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest';
import { type App, type AppOptions, createAppLife } from './app.ts';
import { keepEvidence } from './keepEvidence.ts';

/** Steps build on each other, so those after a failed one mostly wait for what never comes. */
const PATIENCE_AFTER_FAILURE_MS = 10_000;

/** Opens an app for the tests of this file or this `describe`, which are its steps. An open seam fails the step. */
export function journey(options: AppOptions): App {
  const life = createAppLife({ reducesMotion: true, ...options });
  const leaveEvidence = async (step: string) => {
    const file = basename(expect.getState().testPath ?? '', '.test.ts');
    console.error(`Picture and log: ${await keepEvidence(`${file} ${step}`, life.evidence())}`);
  };

  beforeAll(async () => {
    try {
      await life.open();
    } catch (error) {
      await leaveEvidence('start');
      throw error;
    }
  });
  beforeEach(({ task, onTestFailed }) =>
    onTestFailed(async () => {
      await leaveEvidence(task.name);
      life.app.page.context().setDefaultTimeout(PATIENCE_AFTER_FAILURE_MS);
      // What this step did to the cloud must not fail the next ones, too.
      const { control } = life.app.cloud;
      await control.clearFaults();
      await control.setReachable({ isReachable: true });
    }),
  );
  afterEach(() => {
    const findings = life.takeFindings();
    if (findings.length > 0)
      throw new Error(
        `The app had errors that the step didn’t expect (see e2e/harness/README.md):\n${findings.join('\n')}`,
      );
  });
  afterAll(life.close);
  return life.app;
}
