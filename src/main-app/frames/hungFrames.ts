import type { ContentFrame } from '../../desktop-runtime/contract/contentFrames.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';

/** Ends frames of a window that are stuck in their own scripts, and would heat the computer until the window closes. */
export function watchHungFrames(window: AppWindow, clock: Clock): void {
  const answering = createDeadlinePolicy({ name: 'content-frame-answer', timeoutMs: 20_000, clock });
  const endIfHung = async (frame: ContentFrame) => {
    try {
      await answering.run(() => frame.answer());
    } catch (error) {
      // Any other failure says that the frame has gone by itself.
      if (!(error instanceof DeadlineExceededError)) return;
      frame.end();
      console.warn('content-frame: ended a frame that didn’t respond');
    }
  };
  const ending = new AbortController();
  window.on('closed', () => ending.abort());
  createPollingPolicy({ name: 'content-frame-watch', intervalMs: 10_000, clock }).start(
    () => Promise.all(window.page.contentFrames().map(endIfHung)),
    ending.signal,
  );
}
