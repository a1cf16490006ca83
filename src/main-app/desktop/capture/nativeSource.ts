import { createRequire } from 'node:module';
import { join } from 'node:path';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { lazy } from '../../../foundation/lazy.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import {
  createNativeWindowCapture,
  type WindowCaptureModule,
  type WindowCaptureState,
} from './nativeCapture.ts';
import type { CaptureSource } from './screenCapture.ts';

const LIBRARY = 'window-capture.node';

function loadLibrary(folder: string): WindowCaptureState {
  const path = join(folder, LIBRARY);
  try {
    return { kind: 'loaded', module: createRequire(path)(path) as WindowCaptureModule };
  } catch (error) {
    return { kind: 'unavailable', error: errorLogTag(error) };
  }
}

/** For systems that let the app take pictures of other programs' windows, once the user has allowed it. */
export function createNativeSource({
  runtime,
  mainWindows,
  clock,
}: Pick<HostCore, 'runtime' | 'mainWindows' | 'clock'>): CaptureSource {
  const { facts, windows, system } = runtime;
  const native = lazy(() =>
    createNativeWindowCapture({
      platform: facts.platform,
      state: loadLibrary(facts.resourcesFolder),
      readOwnWindowNumbers: () =>
        windows
          .all()
          .filter((window) => window !== mainWindows.current())
          .flatMap((window) => window.systemNumber() ?? []),
      openUrl: system.openUrl,
      now: clock.now,
    }),
  );
  return {
    begin: async () => ({
      kind: 'ready',
      targets: native().listWindows(),
      // The user can see the screen through this picker.
      pictureUrl: null,
      bounds: system.displays.near({ ...system.displays.cursor(), width: 1, height: 1 }).area,
      take: (request) => native().capture(request),
    }),
  };
}
