import type { Stop } from '../../../foundation/ports/listeners.ts';

export interface ResizeEntry {
  target: Element;
  heightPx: number;
}

export interface HeightObserver {
  observe(element: Element): void;
  unobserve(element: Element): void;
  disconnect(): void;
}

/** Every timer, frame and observer of the engine comes from here. */
export interface ScrollerEnvironment {
  now(): number;
  scheduleDeadline(run: () => void, delayMs: number): Stop;
  requestFrame(run: (frameTimeMs: number) => void): Stop;
  createResizeObserver(onResize: (entries: readonly ResizeEntry[]) => void): HeightObserver;
  readElementHeightPx?: (element: Element) => number;
  queueObserverMicrotask(run: () => void): void;
  /** Runs a publication so that the host has rendered it when the call returns. */
  publishObserverUpdate(run: () => void): void;
  readonly reducedMotion: boolean;
  isFrameClockPaused?: () => boolean;
}
