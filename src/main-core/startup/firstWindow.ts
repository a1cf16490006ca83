import { RENDERER_ALIVE_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { MainWindows } from '../windows/mainWindows.ts';
import { watchRendererReadiness } from './mainWindowLoads.ts';
import { createRemainderDue, type RemainderResult } from './remainderDue.ts';
import { createStartupHold, type StartupHold } from './startupHold.ts';
import type { StartupTimeline } from './startupTimeline.ts';

export interface FirstWindowParts {
  runtime: Pick<DesktopRuntime, 'life' | 'channels'>;
  mainWindows: Pick<MainWindows, 'open'>;
  timeline: StartupTimeline;
  startupAssets: readonly string[];
}

export interface FirstWindow {
  startupHold: StartupHold;
  remainderDue: Promise<RemainderResult>;
}

/** Opens the window in which the start can be followed, and follows it. */
export function openFirstWindow(parts: FirstWindowParts): FirstWindow {
  const { runtime, mainWindows, timeline, startupAssets } = parts;
  const { life, channels } = runtime;
  timeline.noteWindow('windowStartedAt');
  channels.onNote(RENDERER_ALIVE_CHANNEL, () => timeline.noteWindow('aliveAt'));

  let first: FirstWindow | null = null;
  mainWindows.open({
    isHidden: false,
    beforeLoad(window) {
      window.page.onLoaded(() => timeline.noteWindow('loadedAt'));
      first = {
        startupHold: createStartupHold({ window, channels, timeline }),
        remainderDue: createRemainderDue({
          window: watchRendererReadiness(window),
          app: { onceBeforeQuit: (fn) => void life.onQuitBegan(fn) },
          startupAssets,
        }),
      };
    },
  });
  return first!;
}
