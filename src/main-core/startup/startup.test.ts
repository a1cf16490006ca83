import { expect, test, vi } from 'vitest';
import {
  RENDERER_ALIVE_CHANNEL,
  RENDERER_BOOT_GATE_LANDED_CHANNEL,
} from '../../contracts/bridges/pageChannels.ts';
import { createRuntimeDouble, type DoubleOptions } from '../../desktop-runtime/double/runtimeDouble.ts';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { startCoreStage, watchForQuit } from './coreStage.ts';
import type { LegacyDaemon } from './legacyHostRetirement.ts';
import { createStartupFailure } from './startupFailure.ts';
import { runStartupGates } from './startupGates.ts';
import { createStartupHold } from './startupHold.ts';
import { createStartupTimeline } from './startupTimeline.ts';
import { startupTimelineFields } from './timelineLegs.ts';

test('the legs of a start add up, and repeated waits for the page count as one', () => {
  const fields = startupTimelineFields({
    nativeBootMs: 40.4,
    startedAt: 60,
    chain: [
      { leg: 'app_ready_wait', at: 70 },
      { leg: 'renderer_hold', at: 170 },
      { leg: 'experiments', at: 180 },
      { leg: 'renderer_hold', at: 200 },
      { leg: 'services', at: 205 },
    ],
    windowStartedAt: 100,
    loadedAt: 300,
    serviceDoneAt: 250,
    settledAt: 400,
  });
  expect(fields).toMatchObject({
    native_boot: 40,
    process_start: 60,
    app_ready_wait: 100,
    renderer_hold: 15,
  });
  expect(fields).toMatchObject({
    experiments: 20,
    services: 45,
    coordinator: null,
    window: 200,
    renderer: 100,
  });
});

function startHold() {
  const { runtime, page, settled } = createRuntimeDouble();
  const clock = createManualClock();
  const reported = vi.fn();
  const timeline = createStartupTimeline({ clock, onSettled: reported });
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const hold = createStartupHold({ window, channels: runtime.channels, timeline, clock });
  const note = async (channel: string) => {
    page(window.page).bridge().note(channel, null);
    await settled();
  };
  return { clock, hold, note, reported };
}

test('the services wait while a page is painting, and only then', async () => {
  const { clock, hold, note, reported } = startHold();
  const entered = vi.fn();
  const enter = (leg: 'experiments' | 'connector') => void hold.enter(leg).then(() => entered(leg));
  enter('experiments');
  await clock.advance(0);
  expect(entered).toHaveBeenCalledWith('experiments');

  await note(RENDERER_ALIVE_CHANNEL);
  enter('connector');
  await clock.advance(1500);
  expect(entered).toHaveBeenCalledOnce();
  await note(RENDERER_BOOT_GATE_LANDED_CHANNEL);
  await clock.advance(0);
  expect(entered).toHaveBeenLastCalledWith('connector');

  void hold.ready();
  await clock.advance(29_000);
  expect(reported).not.toHaveBeenCalled();
  await clock.advance(1000);
  expect(reported).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ renderer_hold: 1500 }));
});

test('a page that never paints delays the services once, for the longest hold', async () => {
  const { clock, hold, note } = startHold();
  await note(RENDERER_ALIVE_CHANNEL);
  const entered = vi.fn();
  void hold.enter('experiments').then(entered);
  await clock.advance(1999);
  expect(entered).not.toHaveBeenCalled();
  await clock.advance(1);
  expect(entered).toHaveBeenCalledOnce();
  void hold.enter('connector').then(entered);
  await clock.advance(0);
  expect(entered).toHaveBeenCalledTimes(2);
});

const idle = { route: 'legacy', reason: 'idle-legacy-writer', pid: 7 };

function runGates(
  { daemon = {}, pending = [] as boolean[], settlement = idle as typeof idle | null } = {},
  options: DoubleOptions = {},
) {
  const { runtime, seen } = createRuntimeDouble(options);
  const terminated: number[] = [];
  const gates = runStartupGates({
    runtime,
    texts: englishTexts,
    isLabBuild: false,
    dataRootSettlement: settlement,
    dataRootVariable: 'TAMB_DATA_ROOT',
    hasPendingActivation: () => pending.shift() ?? false,
    beforeExit() {},
    daemon: {
      readDiscovery: async () => ({ pid: 7 }),
      isDaemonProcess: async () => true,
      terminate: (pid) => void terminated.push(pid),
      isAlive: () => false,
      ...daemon,
    } satisfies LegacyDaemon,
  });
  return { gates, seen, terminated };
}

test('an idle process of an earlier version is ended, and the app starts again in the new place', async () => {
  const { gates, seen, terminated } = runGates({}, { facts: { argv: ['orvobot://x'] } });
  await expect(gates).rejects.toThrow('ended with code 0');
  expect(terminated).toEqual([7]);
  expect(seen.nextStart).toMatchObject({ args: ['orvobot://x'], env: { TAMB_DATA_ROOT: undefined } });
});

test.each<[string, Parameters<typeof runGates>[0], number]>([
  ['another process writes there', { daemon: { readDiscovery: async () => ({ pid: 8 }) } }, 0],
  ['the daemon there is busy', { daemon: { readDiscovery: async () => ({ pid: 7, inflightCount: 1 }) } }, 0],
  ['the process there is no daemon', { daemon: { isDaemonProcess: async () => false } }, 0],
  ['the daemon there doesn’t end', { daemon: { isAlive: () => true } }, 1],
  ['a link came meanwhile', { pending: [false, false, true] }, 1],
  ['the check fails', { daemon: { isDaemonProcess: () => Promise.reject(new Error('no /proc')) } }, 0],
])('the start goes on in the old place when %s', async (_, options, ended) => {
  const { gates, seen, terminated } = runGates(options);
  expect(await gates).toBe('continue-bootstrap');
  expect([seen.nextStart, seen.exitCode, terminated.length]).toEqual([null, null, ended]);
});

test.each([
  ['agrees', 0, 'stop-bootstrap', true],
  ['declines', 1, 'continue-bootstrap', false],
])('a Mac’s user who %s to move the app decides where it runs', async (_, answer, result, isInside) => {
  const world = { isInApplicationsFolder: false, answer: () => answer };
  const { runtime, world: after } = createRuntimeDouble({ facts: { platform: 'darwin' }, world });
  const gates = runStartupGates({
    runtime,
    texts: englishTexts,
    isLabBuild: false,
    dataRootSettlement: null,
    dataRootVariable: '',
    hasPendingActivation: () => false,
    beforeExit() {},
    daemon: {} as LegacyDaemon,
  });
  expect(await gates).toBe(result);
  expect(after.isInApplicationsFolder).toBe(isInside);
});

test('a quit before the window opens ends the start', async () => {
  const { runtime } = createRuntimeDouble();
  const openMainWindow = vi.fn();
  void startCoreStage({
    life: runtime.life,
    isQuitting: watchForQuit(runtime.life),
    timeline: { markPhase() {} },
    runGates: async () => 'continue-bootstrap',
    openMainWindow,
  });
  runtime.life.quit();
  await new Promise(setImmediate);
  expect(openMainWindow).not.toHaveBeenCalled();
});

test('when the browser doesn’t start, a notice says why', async () => {
  const { runtime, seen, settled } = createRuntimeDouble();
  const reason = new Error('No usable sandbox!');
  const error = new Error('tried six times', { cause: reason });
  const noteFailed = createStartupFailure({
    runtime: { ...runtime, life: { ...runtime.life, whenReady: () => Promise.reject(error) } },
    texts: englishTexts,
    crashReports: { captureException() {} },
    noteFault() {},
    sendReport: async () => {},
    isQuitting: () => false,
  });
  noteFailed(error);
  await settled();
  expect(seen.notices.map(({ options }) => options.body)).toEqual(['No usable sandbox!']);
});
