import { afterAll, afterEach, beforeAll, onTestFailed } from 'vitest';
import { openTestDesktop, type TestDesktop } from './testDesktop.ts';
import { keepEvidence } from './keepEvidence.ts';
import { type RunningProgram, startProgram } from './program.ts';

/** Gives this file a desktop, and a way to start small hosts on it, each of which ends with its test. */
export function programJourney(): (file: string, env?: NodeJS.ProcessEnv) => RunningProgram {
  const running: RunningProgram[] = [];
  let desktop: TestDesktop;
  beforeAll(async () => {
    desktop = await openTestDesktop();
  });
  afterEach(async () => {
    await Promise.all(running.splice(0).map((program) => program.clean()));
  });
  afterAll(() => desktop.close());

  return (file, env) => {
    const program = startProgram(file, [], { ...desktop.settings, ...env });
    running.push(program);
    onTestFailed(async ({ task }) => {
      console.error(`Log: ${await keepEvidence(task.name, { log: program.log.text() })}`);
    });
    return program;
  };
}
