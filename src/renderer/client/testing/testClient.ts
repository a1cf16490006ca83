import { onTestFinished, vi } from 'vitest';
import type { Clock } from '../../../foundation/clock.ts';
import { createClient } from '../root/createClient.ts';
import { assembleDesktopClient } from '../transport/desktopClient.ts';
import type { TestHost } from './testHost.ts';

/** The real client over a test host, booted. It ends with the test. */
export async function openTestClient<TestClock extends Clock>(host: TestHost, clock: TestClock) {
  const { client, dispose } = createClient({
    desktop: assembleDesktopClient(host.bridge),
    ports: host.bridge.ports,
    clock,
  });
  onTestFinished(dispose);
  await vi.waitUntil(() => client.boot.get().status === 'ready', { interval: 1 });
  return { client, clock };
}
