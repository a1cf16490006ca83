import type { Life, ProcessFacts } from '../../desktop-runtime/contract/life.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { contentIn, type ContentScheme } from '../../foundation/frames/contentFrames.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { Clock } from '../../foundation/clock.ts';

const LIMIT_KB = 1024 * 1024;

export interface FrameMemoryParts {
  processes: Life['processes'];
  /** Whether frames of this kind are shown at all just now. */
  isEnabled(scheme: ContentScheme): boolean;
  clock: Clock;
  kill?(pid: number): void;
  log?(line: string): void;
}

/** Ends frames of a window that take too much memory. Each has a process of its own, so nothing else suffers. */
export function watchVisualizationMemory(window: AppWindow, parts: FrameMemoryParts): void {
  const { processes, isEnabled, clock, kill = killProcess, log = console.warn } = parts;
  const { page } = window;
  const isWatched = (url: string) => {
    const content = contentIn(url);
    return content !== null && isEnabled(content.scheme);
  };
  const endIfTooLarge = ({ pid, memoryKb, frameUrls }: ProcessFacts, own: ReadonlySet<string>) => {
    if (memoryKb <= LIMIT_KB || !frameUrls.some((url) => own.has(url))) return;
    try {
      kill(pid);
      log(`visualization-memory: killed renderer pid=${pid} workingSetKb=${memoryKb}`);
    } catch (error) {
      log(`visualization-memory: could not kill renderer pid=${pid}: ${errorMessage(error)}`);
    }
  };

  const ending = new AbortController();
  window.on('closed', () => ending.abort());
  createPollingPolicy({ name: 'visualization-memory-watch', intervalMs: 10_000, clock }).start(async () => {
    const own = new Set(page.contentFrames().flatMap(({ url }) => (isWatched(url) ? url : [])));
    if (own.size === 0) return;
    // Without its browser, a window has no frames either.
    const found = await processes({ namingFramesFromKb: LIMIT_KB }).catch(() => []);
    for (const process of found) endIfTooLarge(process, own);
  }, ending.signal);
}

const killProcess = (pid: number) => void process.kill(pid, 'SIGKILL');
