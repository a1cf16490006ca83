import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createPortPair } from '../../../foundation/ports/port.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ControlExecutors } from '../../../contracts/coordinator/control.ts';
import { launchCoordinator } from './launch.ts';
import { createMainDataLegs } from './mainDataLegs.ts';

const closeOf = (port: ReturnType<typeof createPortPair>[0]) =>
  new Promise<void>((resolve) => {
    port.onClosed(resolve);
    port.start();
  });

function launch() {
  const { runtime, seen } = createRuntimeDouble();
  const clock = createManualClock();
  const timeouts: number[] = [];
  const host = launchCoordinator({
    ports: runtime.ports,
    artifactPath: 'coordinator.js',
    processConfig: { appVersion: '1', isPackaged: false, dataDir: '/', proxies: {} },
    executors: {} as ControlExecutors,
    onReport() {},
    onProblem() {},
    onExitTimeout: (timeoutMs) => void timeouts.push(timeoutMs),
    clock,
  });
  return { host, clock, timeouts, service: seen.services[0]! };
}

test('a coordinator that doesn’t end its sessions within five seconds is stopped anyway', async () => {
  const { host, clock, timeouts, service } = launch();
  host.dispose();
  const [ours, theirs] = createPortPair();
  host.attachRendererPort(theirs);
  await closeOf(ours);
  await clock.advance(4_999);
  expect([service.isRunning, timeouts]).toEqual([true, []]);
  await clock.advance(1);
  expect([service.isRunning, timeouts]).toEqual([false, [5_000]]);
  await host.processExited;
});

test('a coordinator that has ended by itself takes no more pages', async () => {
  const { host, clock, timeouts, service } = launch();
  service.exit(1);
  expect(await host.processExited).toEqual({ code: 1 });
  await host.controlSettled;
  const [ours, theirs] = createPortPair();
  host.attachRendererPort(theirs);
  await closeOf(ours);
  host.dispose();
  await clock.advance(10_000);
  expect(timeouts).toEqual([]);
});

test('a call cut off because its account has left says so, and isn’t reported as a failure', async () => {
  let account = 'ada' as AccountScope;
  const legs = createMainDataLegs({ accountScope: () => account, onProblem() {} });
  legs.adoptPort(createPortPair()[0]);
  const asked = legs.legs.countAgents().catch((error: unknown) => error);
  account = 'bo' as AccountScope;
  legs.revoke();
  expect(await asked).toMatchObject({ name: 'AccountChangedFailure', isExpected: true });
});

test('the host’s calls fail at once without a coordinator, and may wait for one', async () => {
  const legs = createMainDataLegs({ accountScope: () => undefined, onProblem() {} });
  await expect(legs.legs.countAgents()).rejects.toThrow(
    'Tamb coordinator main-data leg "countAgents" has no live coordinator session (coordinator not launched).',
  );
  const waiting = legs.whenLiveSession();
  expect(legs.whenLiveSession()).toBe(waiting);
  legs.adoptPort(createPortPair()[0]);
  await waiting;

  const [ours, theirs] = createPortPair();
  const asked = legs.legs.countAgents();
  legs.adoptPort(ours);
  await expect(asked).rejects.toMatchObject({ name: 'CoordinatorCallError' });
  theirs.close();
  await closeOf(ours);
  // Until it is replaced, an ended session counts as live, but its calls fail at once.
  expect(legs.hasLiveSession()).toBe(true);
  await expect(legs.backgroundLegs.listAgents()).rejects.toThrow('The port has closed.');
  legs.revoke();
  const late = legs.whenLiveSession();
  legs.dispose();
  await expect(late).rejects.toThrow('disposed while waiting for a live coordinator session.');
});
