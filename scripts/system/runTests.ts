import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { root } from '../build/root.ts';

interface TestRun {
  /** The build of the app that all journeys use. */
  build?: string;
  /** Gives each worker a core of its own. */
  cores?: readonly number[];
  args: readonly string[];
}

/** Runs the test runner; true when everything has passed. */
export async function runTests({ build, cores, args }: TestRun): Promise<boolean> {
  const env = {
    ...process.env,
    ...(build && { TAMB_TEST_BUILD: build }),
    ...(cores && { TAMB_TEST_CORES: cores.join() }),
  };
  const [code] = await once(spawn('vitest', ['run', ...args], { cwd: root, env, stdio: 'inherit' }), 'exit');
  return code === 0;
}
