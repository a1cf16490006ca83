import { expect, test, vi } from 'vitest';
import type { PickResult } from '../../../contracts/bridges/captureOverlay.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { captureFailed } from './captureResult.ts';
import { createNativeWindowCapture, type WindowCaptureModule } from './nativeCapture.ts';
import { createOwnWindowSource } from './ownWindowCapture.ts';
import { createScreenCaptureService } from './screenCapture.ts';

const wholeWindow: PickResult = { kind: 'window', id: 'main' };

async function openMain() {
  const { runtime } = createRuntimeDouble();
  const content = { x: 100, y: 50, width: 400, height: 300 };
  const window = runtime.windows.open({ title: 'Main', content, page: {} });
  await vi.waitUntil(() => window.state.isShown);
  return window;
}

test.each<[string, PickResult, { isOnAfterwards?: boolean; isMounted?: boolean }, object]>([
  ['the whole window', wholeWindow, {}, { kind: 'attached' }],
  [
    'an area that sticks out of the window',
    { kind: 'rect', rect: { x: 0, y: 0, width: 200, height: 100 } },
    {},
    { kind: 'attached' },
  ],
  [
    'an area beside the window',
    { kind: 'rect', rect: { x: 0, y: 0, width: 90, height: 40 } },
    {},
    { reason: 'unsupported' },
  ],
  ['nothing', { kind: 'cancelled' }, {}, { kind: 'cancelled' }],
  ['the window, while captures are turned off', wholeWindow, { isOnAfterwards: false }, { kind: 'disabled' }],
  ['the window, with the Bot gone', wholeWindow, { isMounted: false }, { kind: 'not-mounted' }],
])('the outcome of capturing %s', async (_, picked, { isOnAfterwards = true, isMounted = true }, outcome) => {
  const window = await openMain();
  let isOn = true;
  const attached: string[] = [];
  const service = createScreenCaptureService({
    core: {} as never,
    isEnabled: () => isOn,
    source: createOwnWindowSource({ getMainWindow: () => window, appName: 'Orvo Bot', now: () => 0 }),
    picker: {
      async open() {
        isOn = isOnAfterwards;
        return picked;
      },
    },
    async attach(name) {
      if (isMounted) attached.push(name);
      return isMounted;
    },
  });
  expect(await service.capture()).toMatchObject(outcome);
  expect(attached).toHaveLength('kind' in outcome && outcome.kind === 'attached' ? 1 : 0);
});

test('a screenshot taken for an account that has left isn’t attached', async () => {
  const attach = vi.fn(async () => true);
  const service = createScreenCaptureService({
    core: {} as never,
    isEnabled: () => true,
    source: {
      begin: async () =>
        ({
          kind: 'ready',
          async take() {
            service.cancel();
            return { kind: 'captured', image: { filename: 'screen.png', bytes: new Uint8Array() } };
          },
        }) as never,
    },
    picker: { open: async () => wholeWindow },
    attach,
  });
  expect(await service.capture()).toEqual({ kind: 'cancelled' });
  expect(attach).not.toHaveBeenCalled();
});

const png = new Uint8Array([1]);
const picture = { kind: 'captured', png, pixelWidth: 2, pixelHeight: 1, scale: 2 };

test.each([
  [picture, { kind: 'captured', image: { bytes: png, scale: 2 } }],
  [{ ...picture, png: new Uint8Array() }, captureFailed('capture_failed')],
  [{ ...picture, scale: 0 }, captureFailed('capture_failed')],
  [{ kind: 'failed', reason: 'not_found' }, captureFailed('not_found')],
  [{ kind: 'failed', reason: 'display asleep' }, captureFailed('capture_failed', 'display asleep')],
  ['nonsense', captureFailed('capture_failed')],
])('the system’s answer %j is accepted only if it is a valid picture', async (reply, result) => {
  const native = openNative({ capture_window_async: async () => reply });
  expect(await native.capture({ kind: 'window', windowId: '7' })).toMatchObject(result);
});

test('the system asks for the permission once, and then its settings open', async () => {
  const openUrl = vi.fn(async () => {});
  const ask = vi.fn(() => false);
  const native = openNative(
    { screen_capture_access_sync: () => 'denied', request_screen_capture_access_sync: ask },
    openUrl,
  );
  for (const opened of [0, 1]) {
    expect(await native.capture({ kind: 'window', windowId: '7' })).toEqual(
      captureFailed('permission_denied'),
    );
    expect([ask.mock.calls.length, openUrl.mock.calls.length]).toEqual([1, opened]);
  }
});

const openNative = (module: Partial<WindowCaptureModule>, openUrl = async () => {}) =>
  createNativeWindowCapture({
    platform: 'darwin',
    state: {
      kind: 'loaded',
      module: { screen_capture_access_sync: () => 'granted', ...module } as WindowCaptureModule,
    },
    readOwnWindowNumbers: () => [],
    openUrl,
    now: () => 0,
  });
