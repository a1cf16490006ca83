import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createUpdatesArea } from './area.ts';

test('a second start relaunches an app that was replaced, but not while a form is half-filled', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'replaced-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'package.json'), '{"version":"2.0.0"}');
  const clock = createManualClock();
  const facts = { isPackaged: true, appVersion: '1.0.0', resourcesFolder: join(folder, 'app') };
  const { runtime, system } = createRuntimeDouble({ clock, facts });
  // As on Linux.
  delete runtime.system.menu;
  const relaunchFor = vi.fn();
  const call = (method: 'getUpdateStatus' | 'objectToRestart') =>
    area.handlers[0]?.[method]?.(undefined, {} as never);
  let isFormFilled = true;
  const area = createUpdatesArea({
    core: {
      runtime,
      clock,
      environment: { updatesDisabled: true },
      folders: { userData: folder, dataRoot: folder },
      settings: { getUpdateTrackOverride: () => null, getAutoUpdateWhenIdle: () => true },
      language: { onChanged() {} },
      quitCauses: { relaunchFor },
      emitToPages(event: string) {
        if (event === 'restart-planned' && isFormFilled) void call('objectToRestart');
      },
    } as unknown as HostCore,
    telemetry: { record() {} },
    experiments: {
      subscribe: () => () => {},
      checkFeatureGate: () => false,
      getDynamicConfig: () => ({}),
      isAuthenticatedBootstrapPending: () => false,
      getValuesAgeMs: () => 0,
    } as unknown as Parameters<typeof createUpdatesArea>[0]['experiments'],
    isLocked: () => false,
    readUserWork: () => 'none',
    holdsUnsaved: () => false,
  });
  onTestFinished(() => area.dispose?.());
  await call('getUpdateStatus');

  const startAgain = async () => {
    system.secondStart([]);
    await clock.advance(1000);
    return relaunchFor.mock.calls.length;
  };
  expect(await startAgain()).toBe(0);
  isFormFilled = false;
  expect(await startAgain()).toBe(1);
});
