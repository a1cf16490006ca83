import { execFileSync } from 'node:child_process';

/**
 * Runs in each worker of the test runner. A journey is a dozen processes, whose threads spend a third of their time
 * waking each other across cores. Whatever the worker starts inherits its core.
 */
const core = process.env.TAMB_TEST_CORES?.split(',')[Number(process.env.VITEST_POOL_ID) - 1];
if (core !== undefined) {
  execFileSync('taskset', ['--all-tasks', '--cpu-list', '--pid', core, String(process.pid)]);
  // The runner loads this file again for each file of tests.
  delete process.env.TAMB_TEST_CORES;
}
