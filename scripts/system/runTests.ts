import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { root } from '../build/root.ts';

/** The cores of a run that other tests use for as long as a file or folder exists. */
export interface LentCores {
  cores: readonly number[];
  while: string;
}

interface TestRun {
  /** The build of the app that all tests use. */
  build?: string;
  /** One for each worker, which keeps to it. */
  cores?: readonly number[];
  lent?: LentCores | undefined;
  /** Only the tests that load one of these files. */
  relatedTo?: readonly string[];
  args: readonly string[];
}

/** Runs the test runner; true when everything has passed. */
export async function runTests({ build, cores, lent, relatedTo, args }: TestRun): Promise<boolean> {
  const env = {
    ...process.env,
    ...(build && { TAMB_TEST_BUILD: build }),
    ...(cores && { TAMB_TEST_CORES: cores.join() }),
    ...(lent && { TAMB_TEST_LENT_CORES: lent.cores.join(), TAMB_TEST_LENT_WHILE: lent.while }),
  };
  const command = relatedTo ? ['related', '--run', ...relatedTo] : ['run'];
  const run = spawn('vitest', [...command, ...args], { cwd: root, env, stdio: 'inherit' });
  const [code] = await once(run, 'exit');
  return code === 0;
}
