import { captureError } from '../../platform/errorReports.ts';

/** A canvas can ask without end. */
const MOST_UNDER_WAY = 16;
const MOST_WAITING = 1000;

/** Answers what a canvas asks for, a few at a time. */
export function createFrameRequests() {
  let waiting: (() => Promise<void>)[] = [];
  let underWay = 0;
  const run = async (work: () => Promise<void>): Promise<void> => {
    underWay++;
    await work().catch((error: unknown) => captureError(error, { area: 'canvas-frame', level: 'warning' }));
    underWay--;
    const next = waiting.shift();
    if (next) void run(next);
  };
  return {
    answer(work: () => Promise<void>): void {
      if (underWay < MOST_UNDER_WAY) void run(work);
      else if (waiting.length < MOST_WAITING) waiting.push(work);
    },
    /** For when the canvas has gone. */
    clear: () => void (waiting = []),
  };
}
