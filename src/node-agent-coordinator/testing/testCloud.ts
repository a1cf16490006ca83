import { afterAll, afterEach } from 'vitest';
import { startLocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { hastyClock } from '../../local-cloud/testing/testApp.ts';
import type { SlotRuntimeDeps } from '../routing/slotRuntime.ts';
import { openTestRuntime, type TestRuntime } from './testRuntime.ts';

/** A cloud for the tests of one file. Its faults, and the runtimes that a test opens, end with that test. */
export async function openTestCloud() {
  const cloud = await startLocalCloud({ clock: hastyClock });
  let runtimes: TestRuntime[] = [];
  afterEach(async () => {
    for (const { runtime } of runtimes) runtime.dispose();
    runtimes = [];
    await cloud.control.clearFaults();
  });
  afterAll(() => cloud.stop());
  return {
    cloud,
    async openRuntime(deps?: Partial<SlotRuntimeDeps>): Promise<TestRuntime> {
      const opened = await openTestRuntime(cloud, deps);
      runtimes.push(opened);
      return opened;
    },
  };
}
