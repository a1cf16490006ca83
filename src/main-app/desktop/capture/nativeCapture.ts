import type { PickTarget } from '../../../contracts/bridges/captureOverlay.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { bytes, number, positiveInteger, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import {
  CAPTURE_FAILURES,
  captureFailed,
  captureFileName,
  type CaptureRequest,
  type CaptureResult,
} from './captureResult.ts';

/** The system's own way to take pictures of windows. It comes as a library beside the app, so its answers are checked. */
export interface WindowCaptureModule {
  screen_capture_access_sync(): unknown;
  request_screen_capture_access_sync(): unknown;
  list_windows_sync(): unknown;
  capture_window_async(windowNumber: number): Promise<unknown>;
  capture_rect_async(
    x: number,
    y: number,
    width: number,
    height: number,
    leftOut: readonly number[],
  ): Promise<unknown>;
}

export type WindowCaptureState =
  { kind: 'loaded'; module: WindowCaptureModule } | { kind: 'unavailable'; error: string };

export interface NativeWindowCaptureDeps {
  platform: string;
  state: WindowCaptureState;
  /** Numbers those of the app's own windows that are never captured. */
  readOwnWindowNumbers(): readonly number[];
  openUrl(url: string): Promise<void>;
  now(): number;
}

export interface NativeWindowCapture {
  ensureAccess(): Promise<'granted' | 'denied' | 'unsupported'>;
  listWindows(): PickTarget[];
  capture(request: CaptureRequest): Promise<CaptureResult>;
}

const SETTINGS_URL = 'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture';
/** Menus, panels and the desktop itself lie on others. */
const NORMAL_LAYER = 0;

const rect = rpcObject({ x: number, y: number, width: number, height: number });
const listed = rpcObject({
  number: positiveInteger,
  pid: positiveInteger,
  owner: text,
  bounds: rect,
  layer: rpcLiteral(NORMAL_LAYER),
});
const measure = payloadMatching(
  'measure',
  (value): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0,
);
const captured = rpcObject({
  kind: rpcLiteral('captured'),
  png: bytes,
  pixelWidth: measure,
  pixelHeight: measure,
  scale: measure,
});

export function createNativeWindowCapture(deps: NativeWindowCaptureDeps): NativeWindowCapture {
  const { platform, state, readOwnWindowNumbers, openUrl, now } = deps;
  let hasAsked = false;

  const ensureAccess: NativeWindowCapture['ensureAccess'] = async () => {
    if (state.kind === 'unavailable') return 'unsupported';
    const access = state.module.screen_capture_access_sync();
    if (access !== 'denied') return access === 'granted' ? 'granted' : 'unsupported';
    if (hasAsked) {
      // The system asks only once. After that the user has to change it there.
      await openUrl(SETTINGS_URL);
      return 'denied';
    }
    hasAsked = true;
    return state.module.request_screen_capture_access_sync() === true ? 'granted' : 'denied';
  };
  const take = ({ module }: Extract<WindowCaptureState, { kind: 'loaded' }>, request: CaptureRequest) => {
    if (request.kind === 'window') return module.capture_window_async(Number(request.windowId));
    const { x, y, width, height }: Rect = request.rect;
    return module.capture_rect_async(x, y, width, height, readOwnWindowNumbers());
  };

  return {
    ensureAccess,
    listWindows() {
      const windows = state.kind === 'loaded' ? state.module.list_windows_sync() : [];
      const own = readOwnWindowNumbers();
      return (Array.isArray(windows) ? windows : []).flatMap((window): PickTarget[] => {
        const checked = listed.check(window, []);
        if (!checked.ok || own.includes(checked.value.number)) return [];
        const { number: id, owner, bounds } = checked.value;
        return [{ id: String(id), owner, bounds }];
      });
    },
    async capture(request) {
      if (platform !== 'darwin') return captureFailed('unsupported');
      if (state.kind === 'unavailable') return captureFailed('native_unavailable', state.error);
      let access: Awaited<ReturnType<typeof ensureAccess>>;
      try {
        access = await ensureAccess();
      } catch (error) {
        return captureFailed('permission_denied', errorLogTag(error));
      }
      if (access !== 'granted')
        return captureFailed(access === 'denied' ? 'permission_denied' : 'unsupported');
      const filename = captureFileName(now());
      let reply: unknown;
      try {
        reply = await take(state, request);
      } catch (error) {
        return captureFailed('capture_failed', errorLogTag(error));
      }
      const result = checkReply(reply, filename);
      if (result.kind !== 'failed' || result.reason !== 'permission_denied') return result;
      try {
        await openUrl(SETTINGS_URL);
        return result;
      } catch (error) {
        return captureFailed('permission_denied', errorLogTag(error));
      }
    },
  };
}

function checkReply(reply: unknown, filename: string): CaptureResult {
  if (isUnknownRecord(reply) && reply.kind === 'failed') {
    const { reason } = reply;
    if (isOneOf(CAPTURE_FAILURES, reason)) return captureFailed(reason);
    return captureFailed('capture_failed', typeof reason === 'string' ? reason : undefined);
  }
  const checked = captured.check(reply, []);
  if (!checked.ok || checked.value.png.length === 0) return captureFailed('capture_failed');
  const { png, pixelWidth, pixelHeight, scale } = checked.value;
  return {
    kind: 'captured',
    image: { filename, bytes: Uint8Array.from(png), pixelWidth, pixelHeight, scale },
  };
}
