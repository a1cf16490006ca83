import type { Stop } from '../../foundation/ports/listeners.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';

/** What the start needs to know of the main window's first load. */
export interface MainWindowLoads {
  /** Null removes the listener. */
  onResponseCompleted(fn: ((url: string) => void) | null): void;
  /** The page has loaded, or its process has gone. */
  onceDocumentSettled(fn: () => void): void;
  onDocumentLoadFailed(fn: (failure: { isMainFrame: boolean; errorCode: number }) => void): void;
  onceClosed(fn: () => void): void;
}

export function watchRendererReadiness(window: AppWindow): MainWindowLoads {
  const { page } = window;
  return {
    onResponseCompleted: (fn) => page.onResponseDone(fn),
    onceDocumentSettled: (fn) => once([page.onLoaded, page.onProcessGone], fn),
    onDocumentLoadFailed: (fn) =>
      void page.onLoadFailed(({ isMainFrame, code }) => fn({ isMainFrame, errorCode: code })),
    onceClosed: (fn) => once([(heard) => window.on('closed', heard)], fn),
  };
}

function once(events: readonly ((heard: () => void) => Stop)[], fn: () => void): void {
  const stops = events.map((listen) =>
    listen(() => {
      for (const stop of stops) stop();
      fn();
    }),
  );
}
