import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Runs in each worker of the test runner. A journey is a dozen processes, whose threads spend a third of their time
 * waking each other across cores. Whatever the worker starts inherits its core.
 */
const { TAMB_TEST_CORES, TAMB_TEST_LENT_CORES, TAMB_TEST_LENT_WHILE = '' } = process.env;
const core = TAMB_TEST_CORES?.split(',')[Number(process.env.VITEST_POOL_ID) - 1];
if (core !== undefined) {
  execFileSync('taskset', ['--all-tasks', '--cpu-list', '--pid', core, String(process.pid)]);
  // The runner loads this file again for each file of tests.
  delete process.env.TAMB_TEST_CORES;
  if (TAMB_TEST_LENT_CORES?.split(',').includes(core))
    while (existsSync(TAMB_TEST_LENT_WHILE)) await sleep(200);
}
