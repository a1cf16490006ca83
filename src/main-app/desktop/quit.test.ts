import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createDesktopReportBuffer } from '../../main-core/desktopReports.ts';
import { createGpuFacts } from '../../main-core/gpuFacts.ts';
import {
  classifyQuitCause,
  type NativeWindowMessages,
  type QuitCauseTracker,
} from '../../main-core/quitCauses.ts';
import { createQuitState } from './quitState.ts';

function track() {
  const { runtime, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const messages = new Map<number, (parameter: number) => void>();
  let endSession: (reasons: string[]) => void = () => {};
  const native: NativeWindowMessages = {
    onMessage: (message, fn) => (messages.set(message, fn), () => {}),
    onSessionEnd: (fn) => ((endSession = fn), () => {}),
  };
  const time = { nowMs: 0 };
  const [report, persist] = [vi.fn(), vi.fn()];
  const tracker = classifyQuitCause({
    nowMs: () => time.nowMs,
    uptimeMs: () => 7,
    quit() {},
    relaunch() {},
    report,
    persist,
  });
  tracker.watchWindow(window, native);
  const close = async () => (window.destroy(), settled());
  return {
    close,
    tracker,
    window,
    messages,
    endSession: (reason: string) => endSession([reason]),
    persist,
    report,
    time,
  };
}
type Tracked = ReturnType<typeof track>;
const quitFor = (tracker: QuitCauseTracker, ...causes: Parameters<QuitCauseTracker['quitFor']>[0][]) =>
  causes.forEach(tracker.quitFor);

test.each<[string, (tracked: Tracked) => unknown, object]>([
  ['nobody asked', () => {}, { cause: 'unrequested' }],
  [
    'the first reason counts',
    ({ tracker }) => quitFor(tracker, 'quit_command', 'crash_loop_dialog'),
    { cause: 'quit_command' },
  ],
  [
    'the page closed the last window',
    async ({ close, tracker, window, messages }) => {
      tracker.noteRendererCloseWindow(window);
      messages.get(0x10)?.(0);
      await close();
      quitFor(tracker, 'last_window_closed');
    },
    { cause: 'last_window_closed', close_request: 'renderer_close_window' },
  ],
  [
    'the title bar closed it',
    async ({ close, tracker, messages }) => {
      messages.get(0x112)?.(0xf063);
      await close();
      quitFor(tracker, 'last_window_closed');
    },
    { cause: 'last_window_closed', close_request: 'sc_close' },
  ],
  [
    'the computer shuts down',
    ({ tracker }) => (tracker.noteOsShutdown(), quitFor(tracker, 'last_window_closed')),
    { cause: 'os_session_end' },
  ],
  [
    'the computer was to shut down long ago',
    ({ time, tracker }) => (tracker.noteOsShutdown(), (time.nowMs = 60_000)),
    { cause: 'unrequested' },
  ],
  [
    'Windows ends the session',
    ({ endSession }) => endSession('logoff'),
    { cause: 'os_session_end', session_end_reason: 'logoff' },
  ],
])('one report says why the app quit: %s', async (_, happen, fields) => {
  const tracked = track();
  await happen(tracked);
  tracked.tracker.reportQuit({ restartingForUpdate: false });
  tracked.tracker.reportQuit({ restartingForUpdate: true });
  expect(tracked.report).toHaveBeenCalledExactlyOnceWith(
    'info',
    expect.objectContaining({ ...fields, uptime_ms: 7 }),
  );
  expect(tracked.persist).toHaveBeenCalledTimes('session_end_reason' in fields ? 1 : 0);
});

test.each([
  ['while the app runs', [], [], 0],
  ['during a quit', [false], [], 1],
  ['during a quit that installs an update', [true], [], 0],
  ['during a quit that comes to install one', [false], [true], 0],
])('a second start %s relaunches the app $3 times', (_, before, after, relaunches) => {
  const relaunch = vi.fn();
  const state = createQuitState(relaunch);
  for (const installsUpdate of before) state.noteQuitStarted({ installsUpdate });
  state.noteSecondInstance(['a link']);
  for (const installsUpdate of after) state.noteQuitStarted({ installsUpdate });
  state.settleQuit();
  expect(relaunch.mock.calls).toEqual(Array(relaunches).fill([['a link']]));
});

test('reports wait for telemetry, and tell of four graphics devices at most', async () => {
  const buffer = createDesktopReportBuffer();
  const devices = Array.from({ length: 5 }, (_, vendorId) => ({
    vendorId,
    driverVersion: vendorId ? '1.2' : '',
  }));
  const gpu = createGpuFacts(true, {
    features: () => ({ gpu_compositing: 'odd' }),
    devices: async () => ({ devices }),
  });
  await gpu.reportInfoShape(buffer.reportDesktopGpuInfo);
  const sink = vi.fn();
  buffer.attach(sink);
  const [[kind, level, fields]] = sink.mock.calls as [[string, string, Record<string, unknown>]];
  expect([kind, level, fields.device_count, fields.device3_vendor_id]).toEqual([
    'desktopGpuInfo',
    'info',
    5,
    3,
  ]);
  expect(Object.keys(fields)).not.toEqual(expect.arrayContaining(['device4_vendor_id']));
  expect(fields).not.toHaveProperty('device0_driver_version');
  expect(gpu.readGpuCompositing()).toBe('unknown');
});
